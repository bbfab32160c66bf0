/*
 * Makes up television programmes and serves them in two forms: as an XMLTV document yielded in
 * pieces, and as a JSON list for one channel. Both draw on the same generator, which computes a
 * day from the channel's id, its group and the day number, so they agree without storing
 * programmes. Days run from midnight to midnight in UTC; only the XMLTV text shows times with
 * another offset.
 */
import type { Catalog, Channel } from './catalog'
import { json, type Service } from './server'

export interface Programme {
  start: Date
  stop: Date
  title: string
}

const dayMs = 24 * 3600_000
const lengthsInMinutes = [30, 60, 45, 90, 25, 50, 120, 35]

/** The programmes of a channel depend on a word in the name of its group. */
const titlesByGroup: [word: RegExp, titles: string[]][] = [
  [
    /noticias/i,
    [
      'El informativo',
      'La mañana en directo',
      'Mapa del tiempo',
      'Entrevista a las nueve',
      'El mundo en 60 minutos',
    ],
  ],
  [
    /deportes/i,
    [
      'Liga de la Costa: Norte – Orza',
      'Vuelta a la Sierra',
      'El tercer tiempo',
      'Balonmano: la final',
      'Pista cubierta',
    ],
  ],
  [
    /documentales/i,
    ['Ríos que suben', 'La vida del faro', 'Oficios de madera', 'Bajo el hielo', 'Trenes de noche'],
  ],
  [/infantil/i, ['Nubeta y el dragón', 'La granja de papel', 'Rizo aprende a nadar', 'Cuentos de la abuela']],
  [
    /música/i,
    ['Concierto en la plaza', 'Discos que vuelven', 'Acústico a medianoche', 'La lista de los oyentes'],
  ],
  [
    /cine/i,
    ['La luz de Ártica', 'Órbita baja', 'Marea de abril', 'Puerto Ceniza', 'Sal y vértigo', 'Niebla sur'],
  ],
  [
    /./,
    ['Sobremesa con Inés', 'Cocina de domingo', 'El concurso de la tarde', 'Calle Mayor', 'Noche de estreno'],
  ],
]

/**
 * A channel's programmes on a day, given in days since 1970. They depend only on the channel, its group and the day.
 */
export function* programmesOf({ id }: Channel, group: string, day: number): Generator<Programme> {
  // The first matching word wins, so `/./` must stay last. It matches any name that isn't empty.
  const [, titles] = titlesByGroup.find(([word]) => word.test(group))!
  const end = (day + 1) * dayMs
  let start = day * dayMs
  // One counter picks both length and title. Channel 1001 on day 20,000 starts at 21,001, which is
  // 1 modulo 8 and so 60 minutes long; the next programme lasts 45.
  for (let i = id + day; start < end; i++) {
    // The last programme is cut off at midnight, because the next day is computed separately and
    // starts there.
    const stop = Math.min(end, start + lengthsInMinutes[i % lengthsInMinutes.length]! * 60_000)
    yield { start: new Date(start), stop: new Date(stop), title: titles[i % titles.length]! }
    start = stop
  }
}

export const today = () => Math.floor(Date.now() / dayMs)

/** The guide in XMLTV from yesterday to tomorrow, for channels that have a guide id. */
export function* xmltv({ channels, groups }: Catalog, end = '</tv>\n'): Generator<string> {
  const groupNames = new Map(groups.live.map(({ id, name }) => [id, name]))
  const time = xmltvTimes()
  yield '<?xml version="1.0" encoding="UTF-8"?>\n<tv generator-info-name="Guía">\n'
  for (const { guideId, name } of channels) {
    if (guideId) {
      yield `<channel id="${escaped(guideId)}"><display-name>${escaped(name)}</display-name></channel>\n`
    }
  }
  for (const channel of channels) {
    if (!channel.guideId) continue
    const id = escaped(channel.guideId)
    for (const day of [-1, 0, 1]) {
      for (const { start, stop, title } of programmesOf(
        channel,
        groupNames.get(channel.groupId) ?? '',
        today() + day,
      )) {
        yield `<programme start="${time(start)}" stop="${time(stop)}" channel="${id}"><title lang="es">${escaped(title)}</title><desc lang="es">${escaped(title)}, hoy con nuevos invitados y la historia que quedó pendiente.</desc></programme>\n`
      }
    }
  }
  // A caller can pass another ending, such as one that leaves the document incomplete.
  yield end
}

/** The cloud's programme guide: `/functions/getEpg?id=Nimbo24H.es`, from two hours ago to the end of tomorrow. */
export function cloudGuideService(catalogs: Catalog[]): Service {
  return ({ path, query }) => {
    if (path[1] !== 'getEpg') return { status: 404 }
    const id = query.get('id')
    const from = Date.now() - 2 * 3600_000
    for (const { channels, groups } of catalogs) {
      for (const channel of channels) {
        // Channels without a guide can have an empty id, which an empty query mustn't match.
        if (!id || channel.guideId !== id) continue
        const group = groups.live.find(({ id }) => id === channel.groupId)!.name
        const programmes = [0, 1].flatMap(day => [...programmesOf(channel, group, today() + day)])
        // The first channel with this id answers, in the order of the catalogs. Filtering by the
        // end keeps a programme that was already running two hours ago.
        return json(
          programmes
            .filter(({ stop }) => stop.getTime() > from)
            .map(({ start, stop, title }) => ({
              title,
              start: start.toISOString(),
              end: stop.toISOString(),
            })),
        )
      }
    }
    return json([])
  }
}

/**
 * Formats times with the offset "+0100", as providers in Madrid do in winter. Caches them, because many channels
 * start programmes at the same time.
 */
function xmltvTimes(): (time: Date) => string {
  // Belongs to one formatter, and so to one run of `xmltv`, rather than growing with each request.
  const known = new Map<number, string>()
  return time => {
    let text = known.get(time.getTime())
    if (!text) {
      // Moves the time by an hour so that the UTC digits of `toISOString` read as local time:
      // 23:30 UTC becomes 00:30 of the next day, with "+0100" added.
      const local = new Date(time.getTime() + 3600_000)
      text = `${local.toISOString().slice(0, 19).replace(/\D/g, '')} +0100`
      known.set(time.getTime(), text)
    }
    return text
  }
}

const entities: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }

function escaped(text: string): string {
  // A single pass over the text, so the `&` of an inserted entity isn't escaped again.
  return /[&<>"]/.test(text) ? text.replace(/[&<>"]/g, character => entities[character]!) : text
}
