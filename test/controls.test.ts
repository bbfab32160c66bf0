import { afterAll, expect, test } from 'vitest'
import { closeTestPages, openTestPage } from './pages/open'
import { closeBrowser } from './player'

afterAll(async () => {
  await closeBrowser()
  await closeTestPages()
})

test('each control handles its own keys and passes on the others', async () => {
  const { window, press, log, call } = await openTestPage('Controls')
  const keysOn = async (control: number, ...keys: string[]) => {
    await call('focusControl', control)
    await press(...keys)
    return log()
  }
  const play = await keysOn(0, 'Enter', ' ', 'ArrowLeft', 'Backspace')
  expect(play).toEqual(['play', 'play', 'left to others: left down', 'left to others: back down'])
  expect(await keysOn(1, 'Enter', 'ArrowUp')).toEqual(['left to others: ok down', 'left to others: up down'])
  expect(await keysOn(2, 'Enter', 'ArrowLeft', 'Backspace', 'ArrowRight')).toEqual([
    'favorite',
    'tile left',
    'left to others: back down',
    'left to others: right down',
  ])
  expect(await keysOn(3, 'Enter', 'ArrowUp', 'ArrowDown', ' ', 'ArrowRight')).toEqual([
    'version',
    'version up',
    'version down',
    'left to others: space down',
    'left to others: right down',
  ])
  expect(await keysOn(4, 'Enter', 'ArrowDown')).toEqual(['chip', 'left to others: down down'])
  expect(await keysOn(5, 'NumpadEnter', 'ArrowDown')).toEqual(['save', 'own: down down'])
  expect(await keysOn(6, 'Enter', 'ArrowDown')).toEqual([
    'left to others: ok down',
    'left to others: down down',
  ])

  await window.focus('[data-focus=option_Ver]')
  await press('NumpadEnter', 'Enter')
  expect(await log()).toEqual(['left to others: ok down', 'watch'])
})

test('holding OK saves once, and toggles a filter once while its repeats go to the row', async () => {
  const { window, log, call } = await openTestPage('Controls')
  for (const [control, expected] of [
    [5, ['save']],
    [7, ['include', 'own: ok repeat']],
  ] as const) {
    await call('focusControl', control)
    // Waits, because otherwise the next OK would count as part of a double press.
    await window.waitForTimeout(450)
    await window.keyboard.down('Enter')
    await window.keyboard.down('Enter')
    await window.keyboard.up('Enter')
    expect(await log()).toEqual(expected)
  }
})

test('the switch follows the focus, and its marker follows the selection', async () => {
  const { window, press, focused, log } = await openTestPage('Controls')
  const marker = () =>
    window.locator('[role=tablist] > i').evaluate(element => (element as HTMLElement).offsetLeft)
  await window.focus('[data-focus=films]')
  const atFilms = await marker()
  await press('ArrowRight', 'ArrowRight')
  expect(await focused()).toBe('series')
  await expect.poll(marker).toBeGreaterThan(atFilms + 40)
  await press('Escape', 'ArrowDown', 'ArrowLeft', 'ArrowLeft')
  expect(await log()).toEqual([
    'segment 0',
    'segment 1',
    'switch up',
    'switch down',
    'segment 0',
    'switch left',
  ])
})

test('on a phone, a chip responds to touch and to a keyboard', async () => {
  const { window, log } = await openTestPage('Controls', 'phone')
  const chip = window.getByLabel('ALL', { exact: true })
  await chip.tap()
  await chip.press('Enter')
  expect(await log()).toEqual(['chip', 'chip'])
})

test('a service with more offers than fit shows the first of them', async () => {
  const { window } = await openTestPage('Controls')
  const service = await window.getByRole('button', { name: 'Faro+' }).boundingBox()
  const offers = await window.getByText('Suscripción · Alquiler').boundingBox()
  expect(offers!.x).toBeGreaterThan(service!.x)
})
