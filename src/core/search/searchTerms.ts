// Words that people say around what they are looking for.
const stopWords = new Set(
  (
    'quiero ver para que una uno los las del con por como algo dame pon busca buscar poner pasar ' +
    'mostrar muestra'
  ).split(' '),
)

const synonyms: Record<string, string> = {
  motos: 'motogp dazn moto',
  moto: 'motogp dazn moto',
  fútbol: 'futbol laliga champions bein dazn',
  futbol: 'laliga champions bein dazn',
  baloncesto: 'nba basket acb',
  basket: 'nba basket acb',
  boxeo: 'box combat ufc',
  tenis: 'tennis atp roland',
  formula: 'f1 formula1 motogp',
  lucha: 'wwe ufc combat',
  documentales: 'documentary natgeo discovery',
  documental: 'documentary natgeo discovery',
  niños: 'kids infantil cartoon disney',
  infantil: 'kids cartoon disney',
  noticias: 'news cnn bbc euronews',
  deportes: 'sport dazn bein eurosport',
  deporte: 'sport dazn bein eurosport',
  cine: 'movie film cinema',
  terror: 'horror scary thriller',
  accion: 'action accion',
  comedia: 'comedy comedia',
}
const addedTerms = new Map(Object.entries(synonyms).map(([word, terms]) => [word, terms.split(' ')]))

const lowerTrimmed = (text: string) => text.toLowerCase().trim()

/** What to search for when someone types or says this: the whole phrase, its key words, and words on the same topic. */
export function expandSearchTerms(query: string): string[] {
  const whole = lowerTrimmed(query)
  if (!whole) return []
  const words = whole.split(/[\s,;.!?]+/).filter(word => word.length >= 4 && !stopWords.has(word))
  return [...new Set([whole, ...words, ...words.flatMap(word => addedTerms.get(word) ?? [])])]
}
