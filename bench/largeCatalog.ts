/*
 * Invents a catalog whose titles are distributed like natural language, so that searches meet both
 * common and rare words. `titleMaker` first builds a vocabulary, then `largeCatalog` draws names,
 * groups and descriptions from it. All draws come from one generator in a fixed order, so an added
 * or moved call changes every value after it.
 */
import { newStreamItem, type StreamItem, type StreamType } from '../src/core/catalog'
import { type Random, seededRandom } from '../src/core/random'

const syllables = 'la mo ri ten sa go nu ver del cor pi lu mar tes on ka fi ba ro den'.split(' ')

/** Returns a function that invents titles. As in real ones, a few words are frequent and most are rare. */
function titleMaker(random: Random) {
  const syllable = () => syllables[Math.floor(random() * syllables.length)]
  // The first 50 words have one syllable, the others two to four. Words may repeat, since nothing
  // filters duplicates.
  const words = Array.from({ length: 30_000 }, (_, i) => {
    const word = Array.from({ length: i < 50 ? 1 : 2 + Math.floor(random() * 3) }, syllable).join('')
    return word[0]!.toUpperCase() + word.slice(1)
  })
  // The fourth power favours low indexes: a draw of 0.5 becomes 0.0625, which is word 1875. About
  // a fifth of all draws land among the 50 short words.
  const word = () => words[Math.floor(random() ** 4 * words.length)]
  return () => Array.from({ length: 1 + Math.floor(random() * 4) }, word).join(' ')
}

const sizes = {
  live: { items: 50_000, groups: 300 },
  movie: { items: 200_000, groups: 200 },
  series: { items: 50_000, groups: 100 },
}

/** 300,000 items like those of a large provider. */
export function largeCatalog(seed = 1): StreamItem[] {
  const random = seededRandom(seed)
  const number = (below: number) => Math.floor(random() * below)
  const title = titleMaker(random)
  const items: StreamItem[] = []
  for (const [type, { items: count, groups }] of Object.entries(sizes)) {
    for (let i = 0; i < count; i++) {
      // Counts on across the types: live has 1 to 50,000, films follow up to 250,000 and series up
      // to 300,000. It also picks the country, so id 4 gives "ES" and id 5 "FR". Films thus fall
      // into 800 groups of about 250, more than one page of 120.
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
