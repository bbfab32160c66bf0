import { expect, test } from 'vitest'
import { ManualClock } from '../../core/clock'
import { HomeRow } from './HomeRow'

/** A row of titles, with each question it has asked. */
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
  /** The user has chosen another list, or it was renewed. */
  const change = (owner: string, version: number) => {
    Object.assign(source, { owner, edition: `${owner} ${version}` })
    void row.refresh()
  }
  void row.refresh()
  return { row, clock, asked, change }
}

test('what another list has given goes, also when that list is empty or can’t be read', async () => {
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

test('without an answer, or with a part of it, what is there stays, and is asked for again', async () => {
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

test('a change that comes while the row is being read is read, too, and late answers are dropped', async () => {
  const { row, asked, change } = openRow()
  change('Casa', 2)
  await asked[1]!.answer(['Nuevo'])
  await asked[0]!.answer(['Viejo'])
  expect(row.items).toEqual(['Nuevo'])
  // There and back again, before the other list has answered.
  change('Pueblo', 1)
  change('Casa', 2)
  await asked[2]!.answer(['De otra'])
  await asked[3]!.answer(['Nuevo'])
  expect([row.items, asked.length]).toEqual([['Nuevo'], 4])
})

test('that there was nothing is no answer for what has come since', async () => {
  const { row, clock, asked, change } = openRow()
  await asked[0]!.answer([])
  change('Casa', 2)
  expect(row.isLoading).toBe(false)
  clock.advance(200)
  expect(row.isLoading).toBe(true)
  await asked[1]!.answer(['Norte'])
  expect([row.items, row.isLoading]).toEqual([['Norte'], false])
})

test('there are others each day', async () => {
  const { row, clock, asked } = openRow()
  await asked[0]!.answer(['Norte'])
  clock.advance(24 * 3_600_000)
  void row.refresh()
  void row.refresh()
  expect(asked).toHaveLength(2)
})
