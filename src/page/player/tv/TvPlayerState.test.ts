import { describe, expect, test } from 'vitest'
import type { SeriesEpisode } from '../../../core/catalog'
import { windowLayout } from '../../window/layout'
import type { PlayerInput } from '../playback/playerInput'
import { channels, episode, film, onAir } from '../playback/screen.fixture'
import { controlButtons } from './tvControls'
import { handleTvPlayerKey } from './tvPlayerKeys'
import { TvTestScreen } from './tvScreen.fixture'

const episodeOf = (id: string): SeriesEpisode => ({
  id,
  title: id,
  episodeNumber: 1,
  containerExtension: 'mp4',
  plot: null,
})

/** Two episodes, an empty season, and one more episode. */
const series: PlayerInput = {
  ...episode,
  episodeQueue: {
    ...episode.episodeQueue!,
    seasons: { 1: ['e1', 'e2'].map(episodeOf), 2: [], 10: [episodeOf('e3')] },
  },
}

const focused = ({ state }: TvTestScreen) => state.buttons[state.focusedButton]!.action

describe('the control bar', () => {
  test.each<[string, PlayerInput, string]>([
    [
      'an episode',
      series,
      '−10s Pausa +10s Capítulos Sig. cap. Audio Subtítulos Velocidad Pantalla comp. Silencio Salir',
    ],
    ['a film', film, '−10s Pausa +10s Audio Subtítulos Velocidad Pantalla comp. Silencio Salir'],
    ['a channel', onAir, 'Anterior Canales Pausa Siguiente Pantalla comp. Silencio Salir'],
    [
      'a channel with favorite groups',
      { ...onAir, zapList: { ...onAir.zapList!, favoriteGroups: ['ES'] } },
      'Anterior Canales Grupos Pausa Siguiente Pantalla comp. Silencio Salir',
    ],
    [
      'a channel without a list',
      { ...onAir, zapList: undefined as never },
      'Pausa Pantalla comp. Silencio Salir',
    ],
  ])('has the buttons for %s', async (_, input, labels) => {
    const screen = await TvTestScreen.playing(input)
    expect(screen.state.buttons.map(({ label }) => label).join(' ')).toBe(labels)
    expect(focused(screen)).toBe('playPause')
  })

  test('a held arrow moves by one button and stops at the ends', async () => {
    const screen = await TvTestScreen.playing(film)
    screen.hold('right', 20)
    expect(focused(screen)).toBe('seekFwd')
    screen.press('left', 'left', 'left', 'left')
    expect(focused(screen)).toBe('seekBack')
  })

  test('hides after 5 s, unless the seek bar or a panel is in use', async () => {
    const screen = await TvTestScreen.playing(film)
    const { state } = screen
    await screen.wait(5)
    expect(state.areControlsShown).toBe(false)
    screen.press('ok')
    expect(screen.takeAsked()).toEqual([])
    screen.press('up')
    await screen.wait(10)
    expect([state.areControlsShown, state.zone]).toEqual([true, 'seekBar'])
    screen.press('down')
    await screen.wait(5)
    expect(state.areControlsShown).toBe(false)
  })

  test('cycles through the speeds, reports missing tracks, and remembers how the picture fills the screen', async () => {
    const screen = await TvTestScreen.playing(film)
    const rates: number[] = []
    for (let turn = 0; turn < 6; turn++) {
      screen.state.press('speed')
      await screen.clock.advanceSettled(1)
      rates.push(screen.state.playback.rate)
    }
    expect(rates).toEqual([1.25, 1.5, 2, 0.5, 0.75, 1])
    screen.state.press('subtitles')
    expect([screen.state.panel, screen.state.notice?.text]).toEqual(['none', 'No hay subtítulos'])
    screen.state.press('videoFit')
    expect(screen.preferences.immersiveMode).toBe(true)
    expect(screen.state.notice?.text).toBe('Pantalla completa')
    await screen.wait(2)
    expect(screen.state.notice).toBeUndefined()
  })

  test('toggles full screen with one button in a desktop window', async () => {
    const screen = await TvTestScreen.playing(film)
    const button = () => controlButtons(screen.state).find(({ action }) => action === 'wholeScreen')?.label
    expect(button()).toBeUndefined()
    screen.fullScreen.isOffered = true
    expect(button()).toBe('Ampliar')
    screen.state.press('wholeScreen')
    expect(button()).toBe('Ventana')
    screen.state.press('wholeScreen')
    expect(button()).toBe('Ampliar')
  })
})

test('the mouse wheel changes the volume, which the next player keeps, but not on a TV', async () => {
  const { state } = await TvTestScreen.playing(film)
  state.levels.turnVolume({ deltaY: 100, ctrlKey: false })
  expect(state.playback.volume).toBe(0.95)
  const next = await TvTestScreen.playing(film)
  expect(next.state.playback.volume).toBe(0.95)
  windowLayout.setTvDevice(true)
  const onTv = await TvTestScreen.playing(film)
  onTv.state.levels.turnVolume({ deltaY: 100, ctrlKey: false })
  expect(onTv.state.playback.volume).toBe(1)
  windowLayout.setTvDevice(false)
  next.state.levels.turnVolume({ deltaY: -100, ctrlKey: false })
})

describe('Back', () => {
  test('closes one thing at a time: panel, controls, player', async () => {
    const screen = await TvTestScreen.playing(onAir)
    const { state } = screen
    state.openPanel('channels')
    screen.hold('back', 10)
    expect([state.panel, state.areControlsShown, screen.left]).toEqual(['none', true, []])
    screen.press('back')
    expect([state.areControlsShown, screen.left]).toEqual([false, []])
    screen.press('back')
    expect(screen.left).toEqual(['live'])
  })

  test('leaves the player immediately if pressed on the mouse, even while the controls are shown', async () => {
    const screen = await TvTestScreen.playing(onAir)
    const event = {} as KeyboardEvent
    handleTvPlayerKey(screen.state, { key: 'back', phase: 'down', event, byMouse: true })
    expect(screen.left).toEqual(['live'])
  })

  test.each<[PlayerInput, string | undefined]>([
    [film, 'movies'],
    [series, 'series'],
    [{ url: 'kept.mp4', title: 'Ceniza', isLive: false }, undefined],
  ])('%#: returns to the section of the current title', async (input, section) => {
    const screen = await TvTestScreen.playing(input)
    screen.press('back', 'back')
    expect(screen.left).toEqual([section])
  })

  test('leaves a channel that is still loading', async () => {
    const screen = await TvTestScreen.playing(onAir)
    screen.press('up', 'back')
    await screen.clock.advanceSettled(500)
    screen.press('back')
    expect(screen.left).toEqual(['live'])
  })

  test('returns to the page that opened the player, from any episode', async () => {
    const screen = await TvTestScreen.playing({ ...series, returnsToOpener: true })
    await screen.state.playEpisode({ seasonKey: '1', index: 1 })
    screen.press('back', 'back')
    expect(screen.left).toEqual([undefined])
  })
})

describe('the seek bar', () => {
  test('moves faster while an arrow is held, shows the target immediately and seeks once', async () => {
    const screen = await TvTestScreen.playing(film)
    screen.player.tell({ durationMs: 36_000_000 })
    screen.press('up')
    screen.hold('right', 5)
    expect(screen.state.seeking.targetMs).toBe((4 * 10 + 2 * 30) * 1000)
    screen.hold('right', 30)
    const held = (4 * 10 + 10 * 30 + 15 * 60 + 2 * 300) * 1000
    expect(screen.state.seeking.targetMs).toBe(100_000 + held)
    await screen.clock.advanceSettled(599)
    expect(screen.takeAsked()).toEqual([])
    await screen.clock.advanceSettled(1)
    expect(screen.takeAsked()).toEqual([`seek ${100_000 + held}`])
    expect(screen.state.seeking.targetMs).toBeUndefined()
  })

  test('OK seeks immediately and returns to the buttons', async () => {
    const screen = await TvTestScreen.playing(film)
    screen.press('up', 'right', 'ok')
    expect(screen.takeAsked()).toEqual(['seek 10000'])
    expect(screen.state.zone).toBe('controls')
  })

  test.each([
    ['outside the bar', [], 30_000, 20_000],
    ['on the bar', ['up'] as const, 300_000, 0],
  ])('Fast Forward and Rewind work %s', async (_, first, forward, back) => {
    const screen = await TvTestScreen.playing(film)
    screen.press(...first, 'fastForward')
    expect(screen.state.seeking.targetMs).toBe(forward)
    screen.press('rewind')
    expect(screen.state.seeking.targetMs).toBe(back)
  })

  test('can be reached with Up while an episode is still loading, and no arrow moves to the exit button', async () => {
    const screen = new TvTestScreen(series)
    const { state, clock } = screen
    void state.run.start()
    screen.press('up', 'right', 'right', 'right')
    await clock.advanceSettled(600)
    expect([state.zone, focused(screen), screen.left]).toEqual(['seekBar', 'playPause', []])
    state.hideControls()
    state.run.playNextEpisode()
    await clock.advanceSettled(1)
    expect(state.areControlsShown).toBe(true)
    screen.press('up', 'right')
    expect(state.seeking.targetMs).toBe(10_000)
  })

  test('can’t be reached if the stream has no duration', async () => {
    const screen = await TvTestScreen.playing(film)
    screen.player.tell({ durationMs: 0 })
    screen.press('up', 'fastForward')
    expect([screen.state.zone, screen.state.seeking.targetMs]).toEqual(['controls', undefined])
  })
})

describe('changing channels', () => {
  test('Up and Down skip locked channels and stop at both ends', async () => {
    const screen = await TvTestScreen.playing(onAir)
    screen.locked.add('Canal 2')
    screen.press('down')
    screen.hold('up', 5)
    await screen.clock.advanceSettled(500)
    screen.press('channelUp')
    await screen.clock.advanceSettled(500)
    expect(screen.takeAsked()).toEqual(['switch 3.ts'])
  })

  test('opens only the first and the last of the channels passed while a key is held', async () => {
    const many = Array.from({ length: 20 }, (_, index) => ({
      ...channels[0]!,
      name: `${index}`,
      url: `${index}.ts`,
    }))
    const zapList = { channels: many, label: 'TODOS' }
    const screen = await TvTestScreen.playing({ ...onAir, url: '0.ts', channel: many[0]!, zapList })
    screen.hold('channelUp', 10)
    expect(screen.state.playback.title).toBe('11')
    await screen.clock.advanceSettled(1000)
    expect(screen.takeAsked()).toEqual(['switch 1.ts', 'switch 11.ts'])
  })

  test('the list asks for the PIN, and zapping from an unlisted channel starts at the first', async () => {
    const stranger = { ...channels[0]!, url: 'elsewhere.ts' }
    const screen = await TvTestScreen.playing({ ...onAir, url: stranger.url, channel: stranger })
    screen.locked.add('Canal 2')
    screen.state.openPanel('channels')
    await screen.state.pickChannel(channels[1]!)
    expect([screen.state.panel, screen.takeAsked()]).toEqual(['channels', []])
    screen.state.closePanel()
    screen.press('down')
    await screen.clock.advanceSettled(10)
    expect(screen.takeAsked()).toEqual(['switch 1.ts'])
  })
})

describe('a stream that fails', () => {
  const broken = async (input: PlayerInput) => {
    const screen = await TvTestScreen.playing(input)
    screen.player.tell({ health: 'error', playing: false, error: { message: 'Error al abrir media' } })
    return screen
  }

  test('OK retries instead of pressing a hidden button', async () => {
    const screen = await broken(film)
    screen.press('right', 'ok')
    expect(screen.takeAsked()).toEqual(['reload manual'])
    expect(focused(screen)).toBe('playPause')
  })

  test('offers help after repeated failures', async () => {
    const screen = await broken(film)
    screen.player.tell({ recoveries: 2 })
    screen.press('right', 'ok')
    expect(screen.left).toEqual(['help'])
    screen.press('left', 'ok')
    expect(screen.takeAsked()).toEqual(['reload manual'])
    // A new player counts its failures from 0, but the screen remembers the earlier ones until the stream plays.
    screen.player.tell({ recoveries: 0 })
    expect(screen.state.playback.hasFailedOften).toBe(true)
    screen.player.tell({ health: 'ready', error: undefined })
    expect(screen.state.playback.hasFailedOften).toBe(false)
  })

  test('Back leaves immediately, and another channel can still be chosen', async () => {
    const screen = await broken(onAir)
    screen.press('up')
    await screen.clock.advanceSettled(10)
    expect([screen.state.playback.title, screen.state.playback.errorText]).toEqual(['Canal 2', undefined])
    screen.player.tell({ health: 'error', error: { message: 'Error al abrir media' } })
    screen.press('back')
    expect(screen.left).toEqual(['live'])
  })

  test('shows the same page if no player can be created, and tries again when the viewer zaps', async () => {
    const screen = new TvTestScreen(onAir)
    screen.canCreatePlayers = false
    await screen.play()
    expect(screen.state.playback.errorText).toContain('libmpv')
    screen.canCreatePlayers = true
    screen.press('up')
    await screen.clock.advanceSettled(10)
    expect(screen.takeAsked()).toEqual(['open 2.ts'])
  })
})

describe('a series', () => {
  test('continues after a countdown of 8 s, across seasons and in the same player', async () => {
    const screen = await TvTestScreen.playing(series)
    const { state } = screen
    await state.playEpisode({ seasonKey: '1', index: 1 })
    expect(screen.takeAsked()).toEqual(['open e2.mp4'])
    screen.player.tell({ positionMs: 590_000 })
    expect(state.nextEpisode.countdown).toBeUndefined()
    state.hideControls()
    screen.player.tell({ positionMs: 592_000 })
    expect([state.nextEpisode.countdown, state.nextTitle, state.areControlsShown]).toEqual([8, 'e3', true])
    screen.player.tell({ positionMs: 600_000, playing: false })
    await screen.wait(7, { frozen: true })
    expect(screen.takeAsked()).toEqual([])
    await screen.wait(1, { frozen: true })
    expect(screen.takeAsked()).toEqual(['open e3.mp4'])
    expect([...screen.watchedEpisodes]).toEqual(['e2'])
    expect(state.buttons.find(({ action }) => action === 'nextEpisode')?.enabled).toBe(false)
    screen.player.tell({ positionMs: 599_000 })
    expect(state.nextEpisode.countdown).toBeUndefined()
  })

  test('OK skips the countdown; Back cancels it for that episode', async () => {
    const screen = await TvTestScreen.playing(series)
    screen.player.tell({ positionMs: 594_000 })
    screen.press('left', 'back')
    screen.player.tell({ positionMs: 595_000 })
    expect(screen.state.nextEpisode.countdown).toBeUndefined()
    expect([focused(screen), screen.left, screen.takeAsked()]).toEqual(['playPause', [], []])
    await screen.state.playEpisode({ seasonKey: '1', index: 1 })
    await screen.clock.advanceSettled(1000)
    screen.player.tell({ positionMs: 594_000 })
    screen.press('ok')
    await screen.clock.advanceSettled(1)
    expect(screen.takeAsked()).toEqual(['open e2.mp4', 'open e3.mp4'])
  })

  test('OK pressed twice, or too late for the countdown, changes nothing in the next episode', async () => {
    const screen = await TvTestScreen.playing(series)
    const pressTwice = async () => {
      screen.press('ok')
      await screen.clock.advanceSettled(300)
      screen.press('ok')
    }
    screen.player.tell({ positionMs: 594_000 })
    await pressTwice()
    expect(screen.takeAsked()).toEqual(['open e2.mp4'])
    screen.player.tell({ positionMs: 594_000 })
    await screen.wait(8, { frozen: true })
    screen.press('ok')
    expect(screen.takeAsked()).toEqual(['open e3.mp4'])
    await screen.clock.advanceSettled(1000)
    screen.press('ok')
    expect(screen.takeAsked()).toEqual(['pause'])
  })

  test.each([
    ['pressed', (screen: TvTestScreen) => screen.press('ok')],
    ['clicked', ({ state }: TvTestScreen) => state.press('nextEpisode')],
  ])('“Sig. cap.” %s twice skips no episode', async (_, choose) => {
    const screen = await TvTestScreen.playing(series)
    screen.press('right', 'right', 'right')
    choose(screen)
    await screen.clock.advanceSettled(300)
    choose(screen)
    await screen.clock.advanceSettled(700)
    expect(screen.takeAsked()).toEqual(['open e2.mp4'])
    choose(screen)
    await screen.clock.advanceSettled(1)
    expect(screen.takeAsked()).toEqual(['open e3.mp4'])
  })

  test('each episode has its own tracks and its own progress', async () => {
    const screen = await TvTestScreen.playing(series)
    const { state, player } = screen
    player.tracks.subtitles = [{ id: '1', title: 'Español', language: 'spa', selected: false }]
    await state.playEpisode({ seasonKey: '1', index: 1 })
    await screen.clock.advanceSettled(1)
    expect(state.tracks.subtitles).toHaveLength(1)
    await screen.wait(31)
    player.tracks.subtitles = []
    await state.playEpisode({ seasonKey: '10', index: 0 })
    await screen.clock.advanceSettled(1)
    expect(state.tracks.subtitles).toEqual([])
    await screen.wait(3)
    await state.run.close()
    expect(
      screen.saved.map(({ episodeId, seasonNumber, position }) => [episodeId, seasonNumber, position]),
    ).toEqual([
      ['e2', 1, 0],
      ['e2', 1, 29],
      ['e2', 1, 31],
      ['e3', 10, 0],
      ['e3', 10, 3],
    ])
  })
})

test('saves a film’s progress when the window is hidden, and when the viewer leaves during a reload', async () => {
  const screen = await TvTestScreen.playing({ ...film, resumeSeconds: 90 })
  await screen.wait(3)
  screen.state.run.onHidden()
  await screen.wait(2)
  screen.player.tell({ health: 'initializing', positionMs: 0, durationMs: 0 })
  await screen.state.run.close()
  expect(screen.saved).toMatchObject([{ position: 93, duration: 600 }, { position: 95 }])
})
