import type { PlaybackLanguages, TrackOption } from '../../core/player/playback'
import type { MediaPlayer, MediaTrack, TrackKind } from './MediaPlayer'

/** The sounds and subtitles of what plays, and which of them the viewer chose. */
export class StreamTracks {
  readonly #media: MediaPlayer
  #chosen: Partial<Record<TrackKind, string>> = {}

  constructor(media: MediaPlayer) {
    this.#media = media
  }

  async list(kind: TrackKind): Promise<TrackOption[]> {
    const unnamed = kind === 'audio' ? 'Audio' : 'Subtítulo'
    const tracks = (await this.#media.tracks()).filter(track => track.kind === kind)
    return tracks.map(({ id, title, language, selected }) => ({
      id,
      title: title || language || `${unnamed} ${id}`,
      language,
      selected,
    }))
  }

  /** An unknown track changes nothing. */
  async select(kind: TrackKind, id: string) {
    const tracks = await this.#media.tracks()
    if (!tracks.some(track => track.kind === kind && track.id === id)) return
    this.#chosen[kind] = id
    await this.#media.selectTrack(kind, id)
  }

  async subtitlesOff() {
    this.#chosen.subtitle = undefined
    await this.#media.selectTrack('subtitle', 'no')
  }

  /** A channel that was frozen comes back in the language in which it was watched, and so does the next episode. */
  async restore({ subtitles }: PlaybackLanguages = {}) {
    if (subtitles && !('subtitle' in this.#chosen)) {
      const spoken = (track: MediaTrack) => track.kind === 'subtitle' && track.language === subtitles
      this.#chosen.subtitle = (await this.#media.tracks()).find(spoken)?.id
    }
    for (const [kind, id] of Object.entries(this.#chosen)) {
      if (id) await this.select(kind as TrackKind, id)
    }
  }

  /** Another stream comes. */
  forget() {
    this.#chosen = {}
  }
}
