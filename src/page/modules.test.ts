import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'

/** Each module may import only those after it. */
const modules = [
  'app',
  'settings',
  'live',
  'library',
  'search',
  'discovery',
  'details',
  'player',
  'sources',
  'downloads',
  'parental',
  'account',
  'ui',
  'window',
  'data',
]

const positionOf = (path: string) => modules.indexOf(path.split('/')[0]!)

test('modules import only those after them', () => {
  const folder = import.meta.dirname
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter(file => /\.tsx?$/.test(file) && !/\.(test|fixture)\./.test(file))
    // Excluded, because it declares the types of objects from many modules.
    .filter(file => file !== 'window/AppObjects.ts')
  const problems = files.flatMap(file =>
    [...readFileSync(join(folder, file), 'utf8').matchAll(/\b(?:from|import)\s*\(?\s*'(\.[^']+)'/g)]
      .map(([, path]) => join(file, '..', path!))
      .filter(imported => positionOf(imported) >= 0 && positionOf(imported) < positionOf(file))
      .map(imported => `src/page/${file} may not import ${imported}`),
  )
  expect(problems).toEqual([])
})
