import { observable, reaction, runInAction } from 'mobx'
import { expect, onTestFinished, test, vi } from 'vitest'
import { newStreamItem, type StreamItem } from '../../core/catalog'
import { ManualClock } from '../../core/clock'
import { newSnapshot, type PlaybackSession } from '../../core/player/playback'
import { type AccountProblem, accountProblemTexts } from '../../core/sources/importProblems'
import type { PlayerController } from '../player/PlayerController'
import { LivePreview } from './LivePreview'
import { PreviewPlayer } from './PreviewPlayer'

const channel = (name: string) =>
  newStreamItem({ name, providerId: 7, url: `http://tv.example/${name}`, categoryName: 'Varios' })
const [alba, brava, candil, adult] = ['alba', 'brava', 'candil', 'adult'].map(channel) as [
  StreamItem,
  StreamItem,
  StreamItem,
  StreamItem,
]

/**
 * A preview whose players log their calls. `answers` sets the result of each stream by title; others play immediately.
 */
function newPreview(
  answers: Record<string, Promise<unknown> | 'error'> = {},
  options?: ConstructorParameters<typeof LivePreview>[3],
  accountProblem = async (): Promise<AccountProblem | undefined> => undefined,
) {
  const clock = new ManualClock()
  const log: string[] = []
  let closed: Promise<unknown> = Promise.resolve()
  const create = async () => {
    let state = newSnapshot()
    let title = ''
    const output = { stream: '' }
    return {
      get state() {
        return state
      },
      output,
      async open(session: PlaybackSession) {
        title = session.title
        log.push(`open ${title}`)
        const answer = answers[title]
        if (answer !== 'error') await answer
        state = { ...state, health: answer === 'error' ? 'error' : 'ready' }
        output.stream = session.url
      },
      async dispose() {
        const closing = title
        title = ''
        closed = Promise.resolve().then(() => closing && log.push(`close ${closing}`))
      },
    } as unknown as PlayerController
  }
  const preview = new LivePreview(
    new PreviewPlayer({ create, othersClosed: () => closed, volume: () => 1, accountProblem }, clock),
    {
      maySee: async ({ name }) => name !== 'adult',
      // Waits until the previous stream is closed, like the real player.
      watch: ({ name }, playing) =>
        closed.then(() => log.push(`watch ${name}${playing ? ' as it plays' : ''}`)),
    },
    clock,
    options,
  )
  const wait = (ms = 200) => clock.advanceSettled(ms)
  const shown = () => [preview.channel?.name, preview.picture.phase]
  return { preview, log, wait, shown }
}

test('opens no stream if the screen stops the preview as soon as its channel is chosen', async () => {
  const { preview, log, wait, shown } = newPreview()
  onTestFinished(
    reaction(
      () => preview.channel,
      chosen => chosen && preview.stop(),
    ),
  )
  preview.tap(alba)
  await wait()
  expect([log, shown()]).toEqual([[], [undefined, 'idle']])
})

test('opens only the last of three channels tapped quickly', async () => {
  const { preview, log, wait, shown } = newPreview()
  for (const tapped of [alba, brava, candil]) {
    preview.tap(tapped)
    await wait(90)
  }
  expect(log).toEqual([])
  await wait()
  expect(log).toEqual(['open candil'])
  expect(shown()).toEqual(['candil', 'playing'])
})

test('closes a stream before opening the next, even if it never responded', async () => {
  const { preview, log, wait, shown } = newPreview({ alba: new Promise(() => {}) })
  preview.tap(alba)
  await wait()
  expect(shown()).toEqual(['alba', 'loading'])
  preview.tap(brava)
  await wait()
  expect(log).toEqual(['open alba', 'close alba', 'open brava'])
  await wait(30_000)
  expect(shown()).toEqual(['brava', 'playing'])
})

test('a second tap opens the player, however quick, and only once', async () => {
  const { preview, log, wait, shown } = newPreview()
  preview.tap(alba)
  await wait()
  for (const again of [alba, alba, alba]) preview.tap(again)
  await wait()
  expect(log).toEqual(['open alba', 'watch alba as it plays', 'close alba'])
  expect(shown()).toEqual([undefined, 'idle'])

  preview.tap(brava)
  await wait(100)
  preview.tap({ ...brava })
  await wait()
  expect(log.slice(3)).toEqual(['watch brava'])
})

test('a refused channel leaves the preview unchanged', async () => {
  const { preview, log, wait, shown } = newPreview()
  preview.tap(alba)
  await wait()
  preview.tap(adult)
  await wait()
  preview.tap(adult)
  preview.tap(adult)
  await wait()
  expect(shown()).toEqual(['alba', 'playing'])
  expect(log).toEqual(['open alba'])
})

test.each([
  ['fails', 'error', 0],
  ['doesn’t respond for 20 s', new Promise(() => {}), 20_000],
] as const)('reports a stream that %s, and retries on tap', async (_, answer, ms) => {
  const { preview, log, wait, shown } = newPreview({ alba: answer })
  preview.tap(alba)
  await wait()
  await wait(ms)
  expect(shown()).toEqual(['alba', 'failed'])
  preview.tap(alba)
  await wait()
  expect(log.slice(0, 3)).toEqual(['open alba', 'close alba', 'open alba'])
  preview.tap(brava)
  await wait()
  expect(shown()).toEqual(['brava', 'playing'])
})

test('a refresh that changes the channel’s address reopens it only if the old address failed', async () => {
  const { preview, log, wait, shown } = newPreview({ alba: 'error' })
  const renewed = { ...brava, url: 'http://tv.example/2/brava' }
  preview.tap(alba)
  await wait()
  preview.renew(brava)
  await wait()
  preview.renew(renewed)
  await wait()
  expect(shown()).toEqual(['brava', 'playing'])
  expect(preview.channel).toBe(renewed)
  expect(log).toEqual(['open alba', 'close alba', 'open brava'])
})

test('a refresh that reopens a failed channel doesn’t cancel a tap on another one', async () => {
  const { preview, wait, shown } = newPreview({ alba: 'error' })
  preview.tap(alba)
  await wait()
  preview.tap(brava)
  preview.renew({ ...alba, url: 'http://tv.example/2/alba' })
  await wait()
  expect(shown()).toEqual(['brava', 'playing'])
})

test('says that the account has expired once the provider has answered, until another channel opens', async () => {
  let answer = (_: AccountProblem) => {}
  const answered = new Promise<AccountProblem>(resolve => (answer = resolve))
  const { preview, wait, shown } = newPreview({ alba: 'error' }, undefined, () => answered)
  preview.tap(alba)
  await wait()
  expect([...shown(), preview.picture.accountError]).toEqual(['alba', 'failed', undefined])
  answer('expired')
  await wait(0)
  expect(preview.picture.accountError).toBe('Tu cuenta ha caducado. Renuévala con tu proveedor.')
  preview.tap(brava)
  await wait()
  expect([...shown(), preview.picture.accountError]).toEqual(['brava', 'playing', undefined])
})

test('keeps saying that the account has expired while a channel that broke off is retried', async () => {
  const player = observable({
    state: { ...newSnapshot(), health: 'ready' },
    output: { stream: 'alba.ts' },
    open: async () => {},
  })
  const picture = new PreviewPlayer({
    create: async () => player as unknown as PlayerController,
    othersClosed: async () => {},
    volume: () => 1,
    accountProblem: async () => 'expired',
  })
  await picture.open({ title: 'alba', url: 'alba.ts', providerId: 7 })
  const becomes = (health: string) => runInAction(() => (player.state.health = health))
  becomes('error')
  await new Promise(setImmediate)
  becomes('initializing')
  becomes('error')
  expect(picture.error).toBe('Tu cuenta ha caducado. Renuévala con tu proveedor.')
  becomes('ready')
  expect(picture.error).toBe('')
})

test('on TVs, opens only the last of several channels, and the player on the next OK, even after an error', async () => {
  const { preview, log, wait, shown } = newPreview({ candil: 'error' }, { showsAtOnce: true })
  for (const tapped of [alba, brava, candil]) {
    preview.tap(tapped)
    await wait(90)
  }
  expect(shown()[0]).toBe('candil')
  await wait()
  expect([log[0], shown()[1]]).toEqual(['open candil', 'failed'])
  preview.tap(candil)
  await wait()
  expect(log.at(-1)).toBe('watch candil')
})

test('cancels a pending tap when the screen is left', async () => {
  const { preview, log, wait } = newPreview()
  preview.tap(alba)
  await wait(100)
  await preview.stop()
  await wait()
  preview.tap(alba)
  await wait()
  await preview.stop()
  expect(log).toEqual(['open alba', 'close alba'])
})

test('waits until the previous stream is closed, because the account may only allow one', async () => {
  const log: string[] = []
  let close = () => {}
  const closed = new Promise<void>(resolve => (close = resolve))
  const create = async () =>
    ({
      state: { ...newSnapshot(), health: 'ready' },
      output: { stream: 'http://tv.example/alba' },
      open: async () => void log.push('open'),
      dispose: async () => {},
    }) as unknown as PlayerController
  const picture = new PreviewPlayer(
    { create, othersClosed: () => closed, volume: () => 1, accountProblem: async () => undefined },
    new ManualClock(),
  )
  const opening = picture.open({ title: 'alba', url: 'http://tv.example/alba' })
  await new Promise(setImmediate)
  log.push('closed')
  close()
  await opening
  expect(log).toEqual(['closed', 'open'])
})

test.each<[string, AccountProblem | undefined, string[]]>([
  ['only shows a failure if the first retry doesn’t help', undefined, ['loading', 'failed', 'playing']],
  [
    'says immediately that the account is the reason for a failure',
    'expired',
    ['failed', 'failed', 'playing'],
  ],
])('%s', async (_what, problem, phases) => {
  const { picture, player, wait } = await openRefused(problem)
  const seen = [picture.phase]
  await wait(3000)
  seen.push(picture.phase)
  runInAction(() => {
    player.state.health = 'ready'
    player.output.stream = 'alba.ts'
  })
  await wait(0)
  expect([...seen, picture.phase]).toEqual(phases)
  expect(picture.error).toBe('')
})

test('keeps saying why a channel fails after the last retry', async () => {
  const { picture, player, wait } = await openRefused('expired')
  runInAction(() => (player.state.recovering = false))
  await wait(0)
  expect([picture.phase, picture.error]).toEqual(['failed', accountProblemTexts.expired])
})

/** Opens a channel that its provider refuses at first. */
async function openRefused(problem: AccountProblem | undefined) {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const player = observable({
    state: { ...newSnapshot(), health: 'error', recovering: true },
    output: { stream: '' },
    open: async () => {},
    dispose: async () => {},
  })
  const picture = new PreviewPlayer({
    create: async () => player as unknown as PlayerController,
    othersClosed: async () => {},
    volume: () => 1,
    accountProblem: async () => problem,
  })
  void picture.open({ title: 'alba', url: 'alba.ts', providerId: 7 })
  const wait = async (ms: number) => {
    await vi.advanceTimersByTimeAsync(ms)
    await new Promise(setImmediate)
  }
  await wait(0)
  return { picture, player, wait }
}

test('shows the progress ring until a channel’s first picture, or until radio has played for a moment', async () => {
  const openStream = async () => {
    const player = observable({
      state: { ...newSnapshot(), health: 'ready' },
      output: { stream: '' },
      open: async () => {},
    })
    const create = async () => player as unknown as PlayerController
    const picture = new PreviewPlayer({
      create,
      othersClosed: async () => {},
      volume: () => 1,
      accountProblem: async () => undefined,
    })
    void picture.open({ title: 'alba', url: 'alba.ts' })
    await new Promise(setImmediate)
    expect(picture.phase).toBe('loading')
    return { player, picture }
  }
  const tv = await openStream()
  runInAction(() => (tv.player.output.stream = 'alba.ts'))
  const radio = await openStream()
  runInAction(() => (radio.player.state.positionMs = 1500))
  await new Promise(setImmediate)
  expect([tv, radio].map(({ picture }) => [picture.phase, picture.isRadio])).toEqual([
    ['playing', false],
    ['playing', true],
  ])
})
