/*
 * Builds a catalog of the same size and shape as `largeCatalog`, but with titles from a short
 * fixed list in which each word is equally likely. There are hence no rare words, and many titles
 * share theirs. Everything is drawn from one generator, so the order of the calls determines the
 * result.
 */
import { newStreamItem, type StreamItem, type StreamType } from '../src/core/catalogue'
import { seededRandom } from '../src/core/random'

/**
 * The space at the end of the first string matters: without it, "Bosque" and "Dark" would become
 * one word.
 */
const words = (
  'Luna Sol Noche Casa Perro Guerra Amor Tiempo Ciudad Viento Fuego Mar Camino Sombra Rey Reina Norte Sur Bosque ' +
  'Dark Night Return Last First King Lost River Stone Winter Summer Ocean Ghost Hunter Secret Island Golden Silver'
).split(' ')

const sizes = {
  live: { items: 50_000, groups: 300 },
  movie: { items: 200_000, groups: 200 },
  series: { items: 50_000, groups: 100 },
}

/** 300,000 items as a large provider has them. */
export function largeCatalogue(seed = 1): StreamItem[] {
  const random = seededRandom(seed)
  // Gives whole numbers from 0 to `below` - 1, so `1950 + number(75)` ends at 2024.
  const number = (below: number) => Math.floor(random() * below)
  // Two to five words, drawn from 37. With 3.5 on average, 200,000 films contain each word about
  // 19,000 times.
  const title = () => Array.from({ length: 2 + number(4) }, () => words[number(words.length)]).join(' ')
  const items: StreamItem[] = []
  for (const [type, { items: count, groups }] of Object.entries(sizes)) {
    for (let i = 0; i < count; i++) {
      // Taken from the length before the push, so ids start at 1 and stay unique across the three
      // types.
      const id = items.length + 1
      items.push(
        newStreamItem({
          providerId: 1,
          type: type as StreamType,
          name: type === 'live' ? `ES: ${title()} ${number(100)} FHD` : `${title()} (${1950 + number(75)})`,
          url: `http://line.example:8080/${type}/@1:user/@1:password/${id}.${type === 'live' ? 'ts' : 'mkv'}`,
          categoryName: `${'ES FR UK US'.split(' ')[id % 4]} | Grupo ${type} ${number(groups)}`,
          logo: `https://images.example/t/p/w600_and_h900_bestv2/${(id * 7919).toString(36)}abcdefghijklmnop.jpg`,
          resolution: type === 'live' ? 'FHD' : null,
          additionalInfoJson: JSON.stringify(
            type === 'series'
              ? {
                  added: '1690000000',
                  rating_5based: '3.5',
                  description: `${title()} ${title()} ${title()} ${title()}`,
                }
              : { added: '1690000000', rating_5based: '3.5', xtream_rating: '7.0' },
          ),
        }),
      )
    }
  }
  return items
}
