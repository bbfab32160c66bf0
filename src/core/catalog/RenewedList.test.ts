/*
 * Runs `RenewedList.follow` on small invented lists and checks which item of the new list, if
 * there is one, takes the place of a remembered item. The main table writes items as short
 * strings, which `listed` turns into items; each row gives an old list, a new list and the
 * expected match. Two smaller tables follow: one for namesakes that differ in type, one for a list
 * whose server has changed. The lookups get the new list twice, once as `now` and once through
 * `namesakes`, as `Renewal` requires.
 */
import { expect, test } from 'vitest'
import { type ListedItem, RenewedList } from './RenewedList'
import type { StreamType } from './streamItem'

/** "Cine/Norte 12" is a film in the group "Cine" at http://tv.example/12. Complete addresses are used as they are. */
function listed(text: string): ListedItem {
  // The group ends at the first slash and the address starts after the last space, so names may
  // contain spaces and addresses slashes: "TV/La 1 a/11" gives "TV", "La 1" and "a/11". An
  // expected item that starts with "/" has an empty group.
  const [, categoryName = '', name = '', at = ''] = /^(.*?)\/(.*) (\S+)$/.exec(text)!
  // The colon marks a complete address, including the "missing:" ones.
  const url = at.includes(':') ? at : `http://tv.example/${at}`
  // Groups such as "4K" or "Estrenos" therefore hold films. Moving an item between "TV" and
  // another group also changes its type.
  const type = categoryName === 'TV' ? 'live' : categoryName === 'Series' ? 'series' : 'movie'
  return { type, categoryName, name, url }
}

/**
 * The "@" in these placeholders also matters to the filter on `now` in the test below.
 */
const account = 'http://tv.example/movie/@1:user/@1:password'
const moved = account.replace('tv.', 'new.')

/** Columns: title, remembered item, old list (if empty: only the remembered item), new list, expected item. */
test.each<[string, string, string[], string[], string]>([
  ['stays', 'Cine/Norte 1', [], ['Cine/Norte 1', 'Cine/Norte 2'], 'Cine/Norte 1'],
  ['has a new name', 'Cine/Norte 1', [], ['Cine/Norte 4K 1', 'Cine/Sur 2'], 'Cine/Norte 4K 1'],
  [
    'has a token in its query',
    'Cine/Norte 1?t=a',
    [],
    ['Cine/Sur 2?t=b', 'Cine/Norte 1?t=b'],
    'Cine/Norte 1?t=b',
  ],
  ['has a token in its path', 'Cine/Norte a/1', [], ['Cine/Sur b/2', 'Cine/Norte b/1'], 'Cine/Norte b/1'],
  [
    'loses its number to its neighbour',
    'Cine/Norte 1',
    ['Cine/Norte 1', 'Cine/Sur 2'],
    ['Cine/Este 0', 'Cine/Sur 1', 'Cine/Norte 2'],
    'Cine/Norte 2',
  ],
  ['is missing', 'Cine/Norte 1', ['Cine/Norte 1', 'Cine/Sur 2'], ['Cine/Sur 2'], '/Norte 1'],
  [
    'is missing, and its neighbour has its number',
    'Cine/Norte 1',
    ['Cine/Norte 1', 'Cine/Sur 2'],
    ['Cine/Sur 1'],
    '/Norte missing:movie:Norte:http:__tv.example_1',
  ],
  [
    'is missing, and a film with copies has its number',
    'Cine/Norte 1',
    ['Cine/Norte 1', 'Cine/Sur 2', '4K/Sur 3'],
    ['Cine/Sur 1', '4K/Sur 2'],
    '/Norte missing:movie:Norte:http:__tv.example_1',
  ],
  [
    'is missing, and a film with a new copy has its number',
    'Cine/Norte 1',
    ['Cine/Norte 1', 'Cine/Sur 2'],
    ['Cine/Sur 1', '4K/Sur 3'],
    '/Norte missing:movie:Norte:http:__tv.example_1',
  ],
  [
    'is missing, and a new channel has its number',
    'Cine/Norte 1',
    [],
    ['TV/La 1 1'],
    '/Norte missing:movie:Norte:http:__tv.example_1',
  ],
  ['comes back', 'Cine/Norte missing:Norte', ['Cine/Sur 1'], ['Cine/Sur 1', 'Cine/Norte 9'], 'Cine/Norte 9'],
  ['has a namesake in another group', 'Cine/Norte a', [], ['4K/Norte b', 'Cine/Norte c'], 'Cine/Norte c'],
  [
    'is in a new group with a namesake',
    'Cine/Norte a/1',
    [],
    ['4K/Norte b/2', '4K/Norte b/1'],
    '4K/Norte b/1',
  ],
  [
    'has a namesake next to it in the list',
    'Cine/Norte b',
    ['Cine/Norte a', 'Cine/Norte b'],
    ['Cine/Norte c', 'Cine/Norte d'],
    'Cine/Norte d',
  ],
  [
    'is in a renamed group, like its namesake',
    'B/Norte b',
    ['A/Norte a', 'B/Norte b'],
    ['C/Norte c', 'D/Norte d'],
    'D/Norte d',
  ],
  ['was sorted among the channels', 'TV/Norte a', [], ['Cine/Norte b', 'TV/La 1 c'], 'Cine/Norte b'],
  [
    'was sorted among the channels, like its copy',
    'TV/Norte a/2',
    ['TV/Norte a/1', 'TV/Norte a/2'],
    ['Cine/Norte b/1', 'Estrenos/Norte b/2'],
    'Estrenos/Norte b/2',
  ],
  [
    'is missing, unlike the film of that name',
    'TV/Norte a',
    ['TV/Norte a', 'Cine/Norte b'],
    ['Cine/Norte c'],
    '/Norte a',
  ],
  ['shares its name with a film', 'TV/Norte a', [], ['Cine/Norte b', 'TV/Norte c'], 'TV/Norte c'],
  [
    'loses its number to the film of that name',
    'Series/Norte 2',
    ['Cine/Norte 1', 'Series/Norte 2'],
    ['Cine/Sur 1', 'Cine/Norte 2', 'Series/Norte 3'],
    'Series/Norte 3',
  ],
  [
    'loses its number to another channel that also exists twice',
    'TV/La 2 2',
    ['TV/La 1 1', 'TV/La 2 2', 'TV/La 1 3', 'TV/La 2 4'],
    ['TV/Nuevo 1', 'TV/La 1 2', 'TV/La 2 3', 'TV/La 1 4', 'TV/La 2 5'],
    'TV/La 2 3',
  ],
  [
    'has its address listed under another name, too',
    '4K/Norte 4K 1',
    [],
    ['Cine/Norte 1', '4K/Norte 4K 1'],
    '4K/Norte 4K 1',
  ],
  [
    'is one of three channels of that name',
    'TV/La 1 a/11',
    ['TV/La 1 a/10', 'TV/La 1 a/11', 'TV/La 1 a/12'],
    ['TV/La 1 b/10', 'TV/La 1 b/11', 'TV/La 1 b/12'],
    'TV/La 1 b/11',
  ],
  [
    'loses its number to a new channel, and exists twice',
    'TV/La 1 2',
    ['TV/Norte 1', 'TV/La 1 2', 'TV/Sur 3', 'TV/La 1 4'],
    ['TV/Norte 1', 'TV/Nuevo 2', 'TV/La 1 3', 'TV/Sur 4', 'TV/La 1 5'],
    'TV/La 1 3',
  ],
  [
    'is one of many channels without a programme',
    'TV/Sin evento 5',
    ['TV/Sin evento 5', 'TV/Sin evento 6', 'TV/Copa 7'],
    ['TV/Norte - Sur 5', 'TV/Sin evento 6', 'TV/Sin evento 7'],
    'TV/Norte - Sur 5',
  ],
  [
    'gets the event that another channel had',
    'TV/Copa 5',
    ['TV/La 1 1', 'TV/La 2 2', 'TV/Copa 5', 'TV/Sin evento 6'],
    ['TV/La 1 1', 'TV/La 2 2', 'TV/Sin evento 5', 'TV/Liga 6'],
    'TV/Sin evento 5',
  ],
  [
    'is missing, and the next channel has its number',
    'TV/Uno 1',
    ['TV/Uno 1', 'TV/Dos 2', 'TV/Tres 3'],
    ['TV/Dos 1', 'TV/Tres 2'],
    '/Uno missing:live:Uno:http:__tv.example_1',
  ],
  [
    'has a new name, and a new channel has its number',
    'TV/Uno 1',
    ['TV/Uno 1', 'TV/Dos 2', 'TV/Tres 3'],
    ['TV/Nuevo 1', 'TV/Uno HD 2', 'TV/Dos 3', 'TV/Tres 4'],
    '/Uno missing:live:Uno:http:__tv.example_1',
  ],
  [
    'has a new name, and all channels have new numbers',
    'Cine/Norte 1',
    ['Cine/Norte 1', 'Cine/Sur 2', 'TV/Uno 3', 'TV/Dos 4', 'TV/Tres 5'],
    ['Cine/Norte 4K 1', 'Cine/Sur 2', 'TV/Uno 13', 'TV/Dos 14', 'TV/Tres 15'],
    'Cine/Norte 4K 1',
  ],
  [
    'gets a name that already existed',
    'TV/La 1 1',
    ['TV/La 1 1', 'TV/La 1 HD 2'],
    ['TV/La 1 HD 1', 'TV/La 1 HD 2'],
    'TV/La 1 HD 1',
  ],
  [
    'has placeholders instead of the account in its address',
    'TV/La 1 http://tv.example/panel/live/eva/faro/11.ts',
    [10, 11, 12].map(id => `TV/La 1 http://tv.example/panel/live/eva/faro/${id}.ts`),
    [12, 11, 10].map(id => `TV/La 1 http://tv.example/panel/live/@1:user/@1:password/${id}.ts`),
    'TV/La 1 http://tv.example/panel/live/@1:user/@1:password/11.ts',
  ],
  [
    'has a new file and a new name',
    `Cine/Norte ${account}/1.mp4`,
    [],
    [`Cine/Norte 4K ${account}/1.mkv`],
    `Cine/Norte 4K ${account}/1.mkv`,
  ],
  [
    'had another name when it was watched',
    'Cine/Norte 1',
    ['Cine/Norte 4K 1'],
    ['Cine/Norte 4K 1', 'Cine/Norte 2'],
    'Cine/Norte 4K 1',
  ],
])('what %s is followed', (_, remembered, before, now, expected) => {
  const asked = listed(remembered)
  // Stands in for the caller's preselection, which goes by name or `placeInList`. Comparing whole
  // addresses is stricter than that, so addresses with placeholders are let through regardless: in
  // "has a new file and a new name", the name and the extension both differ, and only the "@"
  // keeps the item in `now`.
  const list = new RenewedList({
    now: now
      .map(listed)
      .filter(({ name, url }) => name === asked.name || url === asked.url || url.includes('@')),
    // These lists stay unfiltered because the neighbours decide whether numbers have shifted. When
    // "Uno 1" is followed and "Nuevo 1" has its address, "Dos" going from 2 to 3 and "Tres" from 3
    // to 4 show that places weren't kept, so "Nuevo" isn't taken for a renamed "Uno".
    namesakes: () => ({
      before: (before.length ? before : [remembered]).map(listed),
      now: now.map(listed),
    }),
  })
  // Without a match, `item` is undefined and the group becomes empty. The address then tells two
  // cases apart: it stays as it was if nothing else has it now, and otherwise turns into
  // "missing:movie:Norte:http:__tv.example_1", with "/" replaced by "_".
  const { name, url, item } = list.follow(asked)
  expect({ name, url, group: item?.categoryName ?? '' }).toEqual({
    name: listed(expected).name,
    url: listed(expected).url,
    group: listed(expected).categoryName,
  })
})

/** "live Drama 1" is the channel "Norte" in the group "Drama" at http://tv.example/1. */
const norte = (text: string): ListedItem => {
  const [type, categoryName = '', at] = text.split(' ')
  return { type: type as StreamType, categoryName, name: 'Norte', url: `http://tv.example/${at}` }
}

// The second item of the old list is followed and must become the second of the new one. In the
// first row, channels called "Norte" drop from one to none while films rise from one to two, so
// films become candidates for the former channel.
test.each([
  ['now a film', ['movie Cine a/1', 'live Drama a/2'], ['movie Cine b/1', 'movie Drama b/2']],
  ['no longer a film', ['movie Cine a/1', 'movie Drama a/2'], ['movie Cine b/1', 'live Drama b/2']],
  [
    'no longer a film, at the same address',
    ['movie Cine 1/a', 'movie Cine 2/a'],
    ['movie Cine 1/a', 'live Cine 2/a'],
  ],
])('an item that is %s isn’t mistaken for a film of that name', (_, ...lists) => {
  // `toBe` below compares identity, so `follow` has to return the very object from `now`, not an
  // equal copy.
  const [before, now] = lists.map(list => list.map(norte)) as [ListedItem[], ListedItem[]]
  const list = new RenewedList({ now, namesakes: () => ({ before, now }) })
  expect(list.follow(before[1]!).item).toBe(now[1])
})

// The first row is accepted because "Sur" and "Este" keep their places, two against none. In the
// third they swap, none against two, so the list counts as another provider's. The second and
// fourth rows share no names with the old list, which leaves the title without labels to decide:
// "ES| Norte 4K" still matches "Norte", "Oeste" doesn't.
test.each([
  ['its provider has moved', ['Norte 4K', 'Sur', 'Este'], `${moved}/1.mp4`],
  [
    'its provider has moved and renamed everything',
    ['ES| Norte 4K', 'ES| Sur', 'ES| Este'],
    `${moved}/1.mp4`,
  ],
  ['it is another provider’s list', ['Norte 4K', 'Este', 'Sur'], undefined],
  ['it is another provider’s list without any of the titles', ['Oeste', 'Centro', 'Isla'], undefined],
])('the same place on another server when %s', (_, names, url) => {
  const before = ['Norte', 'Sur', 'Este'].map((name, i) => listed(`Cine/${name} ${account}/${i + 1}.mp4`))
  const now = names.map((name, i) => listed(`Cine/${name} ${moved}/${i + 1}.mp4`))
  const list = new RenewedList({ now, namesakes: () => ({ before, now }) })
  expect(list.follow(before[0]!).item?.url).toBe(url)
})
