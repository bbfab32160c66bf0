/**
 * The same records as real providers send them: one in ten is sound, and all others have one flaw. No flaw removes the
 * id or the name from the first occurrence of an item, so a tolerant reader still finds all of them.
 */
export function* messy(records: Iterable<object>): Generator<unknown> {
  let i = 0
  for (const record of records) {
    const flaw = flaws[i++ % flaws.length]!
    yield* flaw({ ...record })
  }
}

type Raw = Record<string, unknown>

const flaws: ((record: Raw) => unknown[])[] = [
  record => [record],
  // Numbers as strings and strings as numbers.
  record => [mapValues(record, value => (typeof value === 'number' ? String(value) : value))],
  record => [mapValues(record, value => (/^\d{1,9}$/.test(String(value)) ? Number(value) : value))],
  // Only the fields that an item needs.
  record => [mapValues(record, (value, key) => (isNeeded(key) ? value : null))],
  record => [Object.fromEntries(Object.entries(record).filter(([key]) => isNeeded(key)))],
  // The same id twice, the second under another name.
  record => [record, { ...record, name: `${record.name} (copia)` }],
  // Followed by values that aren't records.
  record => [record, null, [], '', 0],
  // Odd characters: quotes, braces, escapes, markup, control and direction marks, half a surrogate pair.
  record => [{ ...record, name: `  "${record.name}" {\\} &amp; <b>★</b>\t\u0007\u200f🎬\ud83d ` }],
  record => [{ ...record, rating: 'N/A', rating_5based: '', added: '', stream_icon: 'null', cover: false }],
  // A group that is missing from the list of groups.
  record => [{ ...record, category_id: '99999', category_name: 'Sin clasificar' }],
]

function isNeeded(key: string): boolean {
  return ['stream_id', 'series_id', 'name', 'category_id'].includes(key)
}

function mapValues(record: Raw, change: (value: unknown, key: string) => unknown): Raw {
  return Object.fromEntries(Object.entries(record).map(([key, value]) => [key, change(value, key)]))
}

/** Added at the start of an M3U list. */
export const messyListHead = [
  '',
  '# comentario',
  '#EXTINF:-1 tvg-id="" tvg-name="" tvg-logo="" group-title="",Sin atributos',
  '#EXTVLCOPT:http-user-agent=Otro/1.0',
  '#KODIPROP:inputstream=adaptive',
  '',
  'http://127.0.0.1:9/sin-atributos.ts',
  '#EXTINF:-1 group-title="ES | Noticias" TVG-NAME="Mayúsculas, y una coma",Otro nombre',
  '  http://127.0.0.1:9/mayusculas.ts  ',
  '#EXTINF:-1 group-title="ES | Noticias",Sin dirección',
  '#EXTINF:-1 group-title="ES | Noticias,Comilla sin cerrar',
  'http://127.0.0.1:9/comilla.ts',
  '#EXTINF:-1 group-title="ES | Noticias",Otro protocolo',
  'rtmp://127.0.0.1:9/otro',
  'http://127.0.0.1:9/sin-titulo.ts',
  '#EXTINF:0',
  'http://127.0.0.1:9/nada.ts',
  '',
].join('\r\n')

/** Added at the end of a guide, which then breaks off. */
export const messyGuideEnd = `<programme start="20260101" stop="20260102" channel="Nimbo24H.es"><title>Sin hora</title></programme>
<programme start="20260101000000 +0100" stop="20260101010000 +0100"><title>Sin canal</title></programme>
<programme start="20260101000000" stop="20260101010000" channel="NIMBO 24h"><title><![CDATA[Sin zona & con <marcas>]]></title></programme>
<programme start="20260101010000 +0100" stop="2026010102`
