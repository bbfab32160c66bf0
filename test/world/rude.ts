/*
 * Extends the ordinary evening catalog with films and channels that are hard to play, each a copy
 * of the first ordinary one with a few fields replaced.
 */
import type { Catalog, Channel, Film } from './catalog'
import { evening } from './evening'

/**
 * These serve as templates, so the evening catalog needs at least one channel and one film.
 */
const [channel] = evening.channels
const [film] = evening.films

/** Films as some providers have them, each with one oddity. The film's name says which. */
const oddFilms = (
  [
    ['Índice al final', { hasIndexAtEnd: true }],
    ['Sin rangos', { hasNoRanges: true }],
    ['Vídeo del móvil', { isTurned: true }],
  ] satisfies [string, Film['oddity']][]
).map(([name, oddity], i): Film => ({ ...film!, id: 2901 + i, extension: 'mp4', name, oddity }))

const oddChannels: Channel[] = [
  { ...channel!, id: 1901, name: 'Cambia de códec', changesTo: 'hevc' },
  { ...channel!, id: 1902, name: 'Teletexto', hasTeletext: true },
  { ...channel!, id: 1903, name: 'Cambia de pistas', changesTo: 'otherTracks' },
  { ...channel!, id: 1904, name: 'Cambia de líneas', changesTo: 'interlaced' },
  { ...channel!, id: 1905, name: 'Otro sonido', variant: 'latm' },
]

/** The catalog of the rude provider. */
export const oddEvening: Catalog = {
  ...evening,
  channels: [...evening.channels, ...oddChannels],
  films: [...evening.films, ...oddFilms],
  // The lists and the lookups must both know the additions, or an item would be listed but not
  // found. Odd items take precedence if an id occurs twice.
  channel: id => oddChannels.find(channel => channel.id === id) ?? evening.channel(id),
  film: id => oddFilms.find(film => film.id === id) ?? evening.film(id),
}
