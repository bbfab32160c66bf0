/*
 * Serves pictures from the art folder and builds the addresses under which they are found.
 */
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { artFolder } from './made'
import type { Reply, Service } from './server'

/** Serves posters, backdrops and logos: `/art/posters/artica.jpg`. */
export const artService: Service = ({ path }) => artReply(path.slice(1).join('/'))

export async function artReply(file: string): Promise<Reply> {
  // Accepts one folder and one file in lower-case letters and digits: `posters/artica.jpg` yields
  // `jpg`, while `../artica.jpg` gets 404 without touching the disk.
  const [, type] = file.match(/^[a-z]+\/[a-z0-9]+\.(jpg|png)$/) ?? []
  if (!type) return { status: 404 }
  try {
    const body = await readFile(join(artFolder, file))
    return { headers: { 'Content-Type': type === 'jpg' ? 'image/jpeg' : 'image/png' }, body }
  } catch {
    return { status: 404 }
  }
}

export function artAddress(origin: string, file: string | undefined): string {
  return file ? `${origin}/art/${file}` : ''
}
