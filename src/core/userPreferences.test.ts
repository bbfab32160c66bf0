import { expect, test } from 'vitest'
import { personalList, readUserPreferences, withLatestProvider, withPersonalList } from './userPreferences'

test('reads stored fields leniently, each on its own', () => {
  const read = readUserPreferences({
    favoriteStreamIds: [' 12 ', '', 7],
    favoriteCategories: [' Cine ', ''],
    favoriteCategoriesByProvider: { '3': [' A ', ''], ' ': ['B'], '4': 'C' },
    pipEnabled: null,
    backgroundAudioEnabled: false,
    immersiveMode: 'yes',
    quickZapping: 1,
    lastMainShellTabIndex: 9,
    lastTvLiveGroup: null,
    parentalPin: '1234',
    excludeArabicContent: true,
    selectedCountryCodes: 'ES',
  })
  expect(read).toMatchObject({
    favoriteStreamIds: ['12', '7'],
    favoriteCategories: [' Cine ', ''],
    favoriteCategoriesByProvider: { '3': ['A'] },
    pipEnabled: true,
    backgroundAudioEnabled: false,
    immersiveMode: false,
    quickZapping: false,
    lastMainShellTabIndex: 5,
    lastTvLiveGroup: '',
    parentalPin: '',
    excludeArabicContent: false,
    selectedCountryCodes: [],
    autoPasteProviderFieldsEnabled: true,
  })
})

test('keeps the lists of the twenty most recently used providers', () => {
  let preferences = readUserPreferences({})
  for (let id = 1; id <= 20; id++) {
    preferences = withPersonalList(preferences, 'watchedEpisodeIds', id, [`of ${id}`])
  }
  preferences = withLatestProvider(preferences, 1)
  preferences = withLatestProvider(preferences, 21)
  expect(preferences.recentProviderKeys.slice(0, 3)).toEqual(['21', '1', '20'])
  expect(preferences.watchedEpisodeIds).toEqual([])
  expect(personalList(preferences, 'watchedEpisodeIds', 1)).toEqual(['of 1'])
  expect(personalList(preferences, 'watchedEpisodeIds', 2)).toEqual([])
  expect(personalList(preferences, 'watchedEpisodeIds', 3)).toEqual(['of 3'])
})

test('keeps the first twenty providers of an old record, which has no order', () => {
  const lists = Object.fromEntries(Array.from({ length: 25 }, (_, id) => [id + 1, [`of ${id + 1}`]]))
  const preferences = withLatestProvider(readUserPreferences({ favoriteCategoriesByProvider: lists }), 5)
  expect(Object.keys(preferences.favoriteCategoriesByProvider)).toHaveLength(20)
  expect(personalList(preferences, 'favoriteCategories', 5)).toEqual(['of 5'])
})
