import { collapseBlanks, foldAccents } from '../titles/clean'
import { normalizeQualityTag } from '../titles/quality'

/** Longer phrases are cut off here. No title has this many characters. */
export const longestPhrase = 200

// Words that people say around what they are looking for.
const wish =
  /^(?:(?:quiero|quisiera|me gustaria|podemos|vamos a|i want to|please|por favor)\s+)*(?:(?:ver|poner|pon|ponme|ponnos|busca|buscar|buscame|dame|abre|reproduce|watch|play|put on|find|search for)\s+(?=\S))?/
const kind =
  /^(?:(?:la|el|una|un|the|a)\s+)?(?:pelis?|peliculas?|series?|canal(?:es)?|movies?|films?|show|channel)\s+(?:(?:que se llama|de|del|llamad[ao]|called|from(?=\s+\d))\s+)?(?=\S)/
const after =
  /(?:\s+(?:(?:la\s+)?(?:temporada|season)\s+\S+|(?:la\s+)?(?:pelicula|peli|serie|movie)|en (?:castellano|espanol)|por favor|please))+$/

/** Removes a quality at the end, as in "laliga fhd". Expects digits as separate words: "laliga 4 k". */
export const withoutQuality = (phrase: string): string => phrase.replace(/ (?:4 k|[uf]?hd|sd)$/, '')

/** Returns a function that checks whether an item has the quality in the phrase; always false if there is none. */
export function hasQualityIn(phrase: string): (item: { name: string }) => boolean {
  const quality = normalizeQualityTag(phrase)
  return ({ name }) => quality !== null && normalizeQualityTag(name) === quality
}

/**
 * The texts to search for: the phrase without words such as "quiero ver", "la peli de" and "temporada 3", then the
 * whole phrase, because a title may contain such words itself.
 */
export function meantBy(phrase: string): string[] {
  const whole = collapseBlanks(foldAccents(phrase.normalize().toLowerCase()).slice(0, longestPhrase))
  const named = whole
    .replace(/[¿?¡!.,\s]+$/, '')
    .replace(wish, '')
    .replace(kind, '')
    .replace(after, '')
  return [...new Set([named, whole])].filter(Boolean)
}
