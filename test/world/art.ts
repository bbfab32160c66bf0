import { readFile } from 'node:fs/promises'
import { extname, join } from 'node:path'
import { artFolder } from './made'
import type { Reply, Service } from './server'

const types: Record<string, string> = { '.jpg': 'image/jpeg', '.png': 'image/png' }

/** Posters, backdrops and logos: `/art/posters/artica.jpg`. */
export const artService: Service = async ({ path }): Promise<Reply> => {
  const [, folder = '', file = ''] = path
  const type = types[extname(file)]
  if (!type || /[/\\]|^\./.test(folder + file)) return { status: 404 }
  try {
    return { headers: { 'Content-Type': type }, body: await readFile(join(artFolder, folder, file)) }
  } catch {
    return { status: 404 }
  }
}

export function artAddress(origin: string, file: string | undefined): string {
  return file ? `${origin}/art/${file}` : ''
}
