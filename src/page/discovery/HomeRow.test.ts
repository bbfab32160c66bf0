import { expect, test } from 'vitest'
import { ManualClock } from '../../core/clock'
import { HomeRow } from './HomeRow'

/** A row of titles, and every request it has made. */
function openRow() {
  const clock = new ManualClock()
  const source = { owner: 'Casa', edition: 'Casa 1' }
  const asked: { edition: string; answer: (items?: string[], isPart?: boolean) => Promise<void> }[] = []
  const row = new HomeRow<string>(
    {
      source: () => ({ ...source }),
      load: () =>
        new Promise(resolve => {
          const answer = async (items?: string[], isPart?: boolean) => {
            resolve(items && { items, isPart })
            await clock.advanceSettled(0)
          }
          asked.push({ edition: source.edition, answer })
        }),
    },
    clock,
  )
  /** Switches to another list, or refreshes the current one. */
  const change = (owner: string, version: number) => {
    Object.assign(source, { owner, edition: `${owner} ${version}` })
    void row.refresh()
  }
  void row.refresh()
  return { row, clock, asked, change }
}

test('removes the titles of the previous list, even if the new one is empty or can’t be read', async () => {
  const { row, clock, asked, change } = openRow()
  await asked[0]!.answer(['Norte'])
  change('Pueblo', 1)
  expect(row.items).toEqual(['Norte'])
  clock.advance(200)
  expect([row.items, row.isLoading]).toEqual([[], true])
  await asked[1]!.answer([])
  expect([row.items, row.isLoading, row.hasFailed]).toEqual([[], false, false])
  change('Casa', 1)
  await asked[2]!.answer(['Norte'])
  change('Costa', 1)
  await asked[3]!.answer(undefined)
  expect([row.items, row.hasFailed]).toEqual([[], true])
})

test('keeps the current titles after a missing or partial answer, and asks again', async () => {
  const { row, clock, asked, change } = openRow()
  await asked[0]!.answer(['Norte'], true)
  expect(row.items).toEqual(['Norte'])
  void row.refresh()
  await asked[1]!.answer(['Norte', 'Sur'])
  void row.refresh()
  expect(asked).toHaveLength(2)
  change('Casa', 2)
  clock.advance(10_000)
  await asked[2]!.answer(undefined)
  expect([row.items, row.hasFailed]).toEqual([['Norte', 'Sur'], false])
  void row.refresh()
  await asked[3]!.answer([])
  expect(row.items).toEqual([])
})

test('loads again if the list changes while loading, and drops late answers', async () => {
  const { row, asked, change } = openRow()
  change('Casa', 2)
  await asked[1]!.answer(['Nuevo'])
  await asked[0]!.answer(['Viejo'])
  expect(row.items).toEqual(['Nuevo'])
  // Switches to another list, and back before the response for that list arrives.
  change('Pueblo', 1)
  change('Casa', 2)
  await asked[2]!.answer(['De otra'])
  await asked[3]!.answer(['Nuevo'])
  expect([row.items, asked.length]).toEqual([['Nuevo'], 4])
})

test('an empty row is loading again once its list has changed', async () => {
  const { row, clock, asked, change } = openRow()
  await asked[0]!.answer([])
  change('Casa', 2)
  expect(row.isLoading).toBe(false)
  clock.advance(200)
  expect(row.isLoading).toBe(true)
  await asked[1]!.answer(['Norte'])
  expect([row.items, row.isLoading]).toEqual([['Norte'], false])
})

test('loads other titles each day', async () => {
  const { row, clock, asked } = openRow()
  await asked[0]!.answer(['Norte'])
  clock.advance(24 * 3_600_000)
  void row.refresh()
  void row.refresh()
  expect(asked).toHaveLength(2)
})
