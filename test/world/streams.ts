import type { FilmOddity, Title } from './catalog'
import { filmFile, heightOf } from './clips'
import { fileReply } from './files'
import { liveSegment, liveSegments, liveStream } from './live'
import type { Call, Reply } from './server'
import type { AccountService } from './xtream'

const filmMinutes = 10
const episodeMinutes = 4

/** `/live/USER/PASSWORD/1001.ts`, or `.m3u8` for an HLS playlist. */
export const channelStream: AccountService = async ({ catalog, user, password, rude }, call) => {
  const { id, extension } = fileOf(call)
  const channel = catalog.channel(id)
  if (!channel) return { status: 404 }
  const login = `${encodeURIComponent(user)}/${encodeURIComponent(password)}`
  // Rude providers redirect addresses without an extension to the HLS playlist.
  if (rude && !extension)
    return { status: 302, headers: { Location: `${call.origin}/live/${login}/${id}.m3u8` } }
  if (extension !== 'm3u8') return liveStream(channel)
  const list = await liveSegments(channel, `${call.origin}/hls/${login}/${id}/`, rude ? 'png' : 'ts')
  return { ...list, endsWithConnection: rude }
}

/** `/hls/USER/PASSWORD/1001/57.ts` */
export const channelSegment: AccountService = async ({ catalog, rude }, { path }) => {
  const channel = catalog.channel(Number(path[3]))
  if (!channel) return { status: 404 }
  return { ...(await liveSegment(channel, Number.parseInt(path[4]!, 10))), endsWithConnection: rude }
}

/** `/movie/USER/PASSWORD/2001.mp4` */
export const filmStream: AccountService = ({ catalog }, call) => {
  const { id, extension } = fileOf(call)
  const film = catalog.film(id)
  if (!film || film.extension !== extension) return { status: 404 }
  return titleFile(call, film.about, film.name, filmMinutes, film.oddity)
}

/** `/series/USER/PASSWORD/3001102.mkv` */
export const episodeStream: AccountService = ({ catalog }, call) => {
  const { id, extension } = fileOf(call)
  const show = catalog.show(Math.floor(id / 1000))
  const episode = show?.seasons.flat().find(candidate => candidate.id === id)
  if (!show || !episode || episode.extension !== extension) return { status: 404 }
  const about = { ...show.about, title: `${show.about.title} – ${episode.title}` }
  return titleFile(call, about, show.name, episodeMinutes)
}

/** Id and extension of the file at the end of the address. */
function fileOf({ path }: Call): { id: number; extension?: string } {
  const [id, extension] = path[3]!.split('.')
  return { id: Number(id), extension }
}

async function titleFile(
  call: Call,
  about: Title,
  name: string,
  minutes: number,
  oddity: FilmOddity = {},
): Promise<Reply> {
  const extension = fileOf(call).extension === 'mp4' ? 'mp4' : 'mkv'
  const scene = {
    name: about.title,
    picture: about.backdrop || about.poster || 'backdrops/ciudad.jpg',
    tone: 260,
    height: heightOf(name),
  }
  const path = await filmFile(scene, minutes, extension, oddity)
  return fileReply(call, path, extension === 'mp4' ? 'video/mp4' : 'video/x-matroska', !oddity.hasNoRanges)
}
