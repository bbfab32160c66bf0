import { expect, test } from 'vitest'
import {
  compareByQualityRank,
  detectQualityLabel,
  isUhdVersion,
  normalizeQualityTag,
  qualityRank,
  qualityScore,
} from './quality'
import { titleTagsOf, versionLanguageTag } from './tags'

test.each([
  ['LA 1 720P', '720p', 'HD'],
  ['La 1 4K 1080p', '1080p', 'FHD'],
  ['DAZN 4 k', '4K', '4K'],
  ['ES| Cine UHD', 'UHD', '4K'],
  ['Sport HD2', 'HD', 'HD'],
  ['Canal HEVC', 'HEVC', 'HEVC'],
  ['LA SEXTA|SD|', 'SD', 'SD'],
  ['Cine Full HD', 'HD', 'HD'],
  ['Cine FULL HDR', null, 'FHD'],
  ['Film 2160p', null, '4K'],
  ['Film 480', null, 'SD'],
  ['SHD FHDTV', null, null],
  ['La 1', null, null],
])('"%s" is labelled %s and means %s', (name, label, resolution) => {
  expect(detectQualityLabel(name)).toBe(label)
  expect(normalizeQualityTag(name)).toBe(resolution)
})

test('versions are ordered by rank, then by bit rate', () => {
  const hd = { resolution: 'HD' }
  const slowFhd = { qualityTag: 'FHD', bitrate: null }
  const quickFhd = { qualityTag: 'FHD', resolution: 'SD', bitrate: 4000 }
  const unknown = { qualityTag: 'hd' }
  expect([unknown, hd, slowFhd, {}, quickFhd].sort(compareByQualityRank)).toEqual([
    quickFhd,
    slowFhd,
    hd,
    unknown,
    {},
  ])
  expect([qualityRank('hd'), qualityRank(''), qualityRank(null)]).toEqual([15, 0, 0])
})

test.each([
  [{ name: 'Dune 4K', resolution: 'SD' }, 100],
  [{ name: 'Dune', qualityTag: 'FHD' }, 80],
  [{ name: 'Dune 720' }, 60],
  [{ name: 'Dune', resolution: 'HD' }, 55],
  [{ name: 'Dune HD' }, 25],
  [{ name: 'Dune 480' }, 40],
])('quality score of %o', (item, score) => expect(qualityScore(item)).toBe(score))

test('an item only counts as Arabic if its group’s name is', () => {
  expect(titleTagsOf('MBC 1 HD', 'قنوات')).toEqual({
    qualityTag: 'HD',
    resolution: 'HD',
    languageTag: 'AR',
    isArabic: true,
  })
  expect(titleTagsOf('قناة', 'AR')).toMatchObject({ qualityTag: null, languageTag: 'AR', isArabic: false })
})

test.each([
  [{ name: 'Norte 2160p' }, true],
  [{ name: 'Norte (uhd)' }, true],
  [{ name: 'Norte', qualityTag: '4K' }, true],
  [{ name: 'Norte', resolution: '4K' }, true],
  [{ name: 'Norte 1080p', qualityTag: 'FHD' }, false],
])('%o needs a TV that can play UHD: %s', (item, isUhd) => expect(isUhdVersion(item)).toBe(isUhd))

test.each([
  ['MOVIE ES 1080', null, 'ES'],
  ['MOVIE.ES.1080', null, 'ES'],
  ['Una historia de amores', null, ''],
  ['MOVIE|ES 1080', null, 'ES'],
  ['MOVIE EN ES 1080', null, 'ES'],
  ['MOVIE FR', null, 'FR'],
  ['MOVIE [ES] 1080', null, ''],
  ['ES|MOVIE', null, ''],
  ['MOVIE FR', '{"language_tag":" es "}', 'ES'],
])('"%s" with the extras %s speaks "%s"', (name, additionalInfoJson, tag) => {
  expect(versionLanguageTag({ name, additionalInfoJson })).toBe(tag)
})
