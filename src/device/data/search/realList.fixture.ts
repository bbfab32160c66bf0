import { type NewStreamItem, newStreamItem, type StreamItem, type StreamType } from '../../../core/catalog'
import { seededRandom } from '../../../core/random'

const lines = (text: string) =>
  text
    .split('\n')
    .map(line => line.trim())
    .filter(Boolean)

/** Films by the group that providers put them in. */
const films = lines(`
  Acción: Iron Man (2008); Iron Man 2 (2010); Iron Man 3 (2013); Spider-Man (2002); Spider-Man 2 (2004); Spider-Man: No Way Home (2021); Spider-Man: Homecoming (2017); The Amazing Spider-Man (2012); Los Vengadores (2012); Vengadores: Endgame (2019); Vengadores: Infinity War (2018); John Wick (2014); John Wick: Capítulo 4 (2023); Misión imposible (1996); Misión: Imposible - Fallout (2018); Misión: Imposible - Nación secreta (2015); Fast & Furious 9 (2021); Fast & Furious X (2023); A todo gas (2001); Gladiator (2000); Gladiator II (2024); Matrix (1999); Matrix Reloaded (2003); Matrix Resurrections (2021); Jungla de cristal (1988); Mad Max: Furia en la carretera (2015); Deadpool (2016); Deadpool 2 (2018); Deadpool y Lobezno (2024); Black Panther (2018); X-Men (2000); X-Men: Días del futuro pasado (2014); Batman Begins (2005); The Batman (2022); El caballero oscuro (2008); El caballero oscuro: La leyenda renace (2012); Top Gun (1986); Top Gun: Maverick (2022); Rocky (1976); Rocky II (1979); Rocky III (1982); Creed (2015); Terminator (1984); Terminator 2: El juicio final (1991); Kill Bill: Volumen 1 (2003); Kill Bill: Volumen 2 (2004); 300 (2006); Troya (2004)
  Ciencia Ficción: Dune (2021); Dune: Parte Dos (2024); Dune (1984); Interstellar (2014); Origen (2010); Avatar (2009); Avatar: El sentido del agua (2022); Blade Runner (1982); Blade Runner 2049 (2017); Star Wars: Episodio IV - Una nueva esperanza (1977); Star Wars: Episodio V - El imperio contraataca (1980); Star Wars: El despertar de la Fuerza (2015); Rogue One: Una historia de Star Wars (2016); Regreso al futuro (1985); Regreso al futuro II (1989); Regreso al futuro III (1990); Alien: El octavo pasajero (1979); Aliens: El regreso (1986); Alien: Romulus (2024); E.T. El extraterrestre (1982); 2001: Una odisea del espacio (1968); El quinto elemento (1997); Jurassic Park (1993); Jurassic World (2015); Los juegos del hambre (2012); Los juegos del hambre: En llamas (2013)
  Drama: El padrino (1972); El padrino: Parte II (1974); El padrino: Parte III (1990); Titanic (1997); Forrest Gump (1994); Cadena perpetua (1994); La vida es bella (1997); Oppenheimer (2023); Joker (2019); Joker: Folie à Deux (2024); Parásitos (2019); 기생충 (2019); 1917 (2019); El pianista (2002); La lista de Schindler (1993); Gran Torino (2008); Million Dollar Baby (2004); Uno de los nuestros (1990); El lobo de Wall Street (2013); Pulp Fiction (1994); Malditos bastardos (2009); La sociedad de la nieve (2023); Amélie (2001); El laberinto del fauno (2006); Volver (2006); Todo sobre mi madre (1999); Dolor y gloria (2019); Mar adentro (2004); El club de la lucha (1999); Bohemian Rhapsody (2018); La La Land (2016); Ha nacido una estrella (2018); El diario de Noa (2004)
  Terror: It (2017); It: Capítulo 2 (2019); El resplandor (1980); El exorcista (1973); Expediente Warren: The Conjuring (2013); Annabelle (2014); Saw (2004); Saw II (2005); Saw X (2023); [REC] (2007); [REC]² (2009); El orfanato (2007); Los otros (2001); La monja (2018); Scream (1996); Scream VI (2023); Déjame salir (2017); Un lugar tranquilo (2018); Psicosis (1960); Smile (2022); M3GAN (2022); Five Nights at Freddy's (2023)
  Comedia: Ocho apellidos vascos (2014); Ocho apellidos catalanes (2015); Resacón en Las Vegas (2009); Torrente, el brazo tonto de la ley (1998); Torrente 4 (2011); Padre no hay más que uno (2019); Padre no hay más que uno 2 (2020); Padre no hay más que uno 3 (2022); Campeones (2018); Barbie (2023); Solo en casa (1990); Solo en casa 2: Perdido en Nueva York (1992); Perfectos desconocidos (2017); Intocable (2011); Ted (2012); Dos tontos muy tontos (1994); La máscara (1994); Algo pasa con Mary (1998); Love Actually (2003); Notting Hill (1999); Pretty Woman (1990); El diablo viste de Prada (2006); Scary Movie (2000)
  Infantil: Frozen: El reino del hielo (2013); Frozen II (2019); Toy Story (1995); Toy Story 2 (1999); Toy Story 4 (2019); Buscando a Nemo (2003); Buscando a Dory (2016); El rey león (1994); El rey león (2019); Coco (2017); Up (2009); WALL·E (2008); Del revés (2015); Del revés 2 (2024); Los Increíbles (2004); Shrek (2001); Shrek 2 (2004); Gru, mi villano favorito (2010); Gru 4. Mi villano favorito (2024); Los Minions (2015); Super Mario Bros: La película (2023); Harry Potter y la piedra filosofal (2001); Harry Potter y la cámara secreta (2002); Harry Potter y el prisionero de Azkaban (2004); Harry Potter y las reliquias de la muerte: Parte 2 (2011); La Sirenita (2023); Aladdín (1992); Mary Poppins (1964); Kung Fu Panda 4 (2024); Ice Age: La edad de hielo (2002); Sing (2016); Moana (2016); Vaiana (2016); El Grinch (2018)
  Aventura: El señor de los anillos: La comunidad del anillo (2001); El señor de los anillos: Las dos torres (2002); El señor de los anillos: El retorno del rey (2003); El hobbit: Un viaje inesperado (2012); Piratas del Caribe: La maldición de la Perla Negra (2003); Piratas del Caribe: El cofre del hombre muerto (2006); Indiana Jones y la última cruzada (1989); Indiana Jones y el dial del destino (2023); Náufrago (2000); La momia (1999); Jumanji: Bienvenidos a la jungla (2017); Los Goonies (1985); El código Da Vinci (2006); Ocean's Eleven (2001); Ocean's 8 (2018); Atrápame si puedes (2002)
  Suspense: Seven (1995); El silencio de los corderos (1991); El sexto sentido (1999); Perdida (2014); Shutter Island (2010); Sospechosos habituales (1995); Puñales por la espalda (2019); El truco final (2006); Memento (2000); Prisioneros (2013); Contratiempo (2016); Zodiac (2007); Heat (1995); Tesis (1996); La isla mínima (2014)
`)

const series = lines(`
  Netflix: La casa de papel; Stranger Things; El juego del calamar; Miércoles; Bridgerton; The Crown; Narcos; Narcos: México; Dark; Élite; The Witcher; Black Mirror; Ozark; Berlín; Los Bridgerton: La reina Carlota; House of Cards; Vikingos: Valhalla; Heartstopper; You; Lupin
  HBO Max: Juego de tronos; La casa del dragón; The Last of Us; Chernobyl; Los Soprano; The Wire; Succession; Euphoria; True Detective; The White Lotus; Friends; The Big Bang Theory; El joven Sheldon; Sexo en Nueva York; Roma
  Disney Plus: The Mandalorian; Loki; Andor; Los Simpson; Anatomía de Grey; Perdidos; Modern Family; The Bear; Shogun; Ahsoka; Padre de familia; Bluey
  Prime Video: The Boys; Reacher; Los anillos de poder; Fallout; Jack Ryan; El Cid; Vikingos; Mr. Robot; House; Ted Lasso
  Series TV: Breaking Bad; Better Call Saul; The Walking Dead; Fear the Walking Dead; Prison Break; The Office; Peaky Blinders; Sherlock; Downton Abbey; Aquí no hay quien viva; La que se avecina; Cuéntame cómo pasó; El ministerio del tiempo; Vis a vis; Los Serrano; Médico de familia; 24; CSI: Las Vegas; CSI: Miami; Ley y orden; Mentes criminales; The Good Doctor; Outlander; Yellowstone; Dexter; Gambito de dama
  Anime: One Piece; Naruto; Naruto Shippuden; Dragon Ball; Dragon Ball Z; Dragon Ball Super; Ataque a los titanes; Death Note; Pokémon; Doraemon; Shin Chan; Demon Slayer: Kimetsu no Yaiba
`)

const channels = lines(`
  Generalistas: La 1; La 2; Antena 3; Cuatro; Telecinco; La Sexta; Telemadrid; TV3; Canal Sur; ETB 2; À Punt; 24 Horas; Energy; FDF; Neox; Nova; Mega; Atreseries; Divinity; Be Mad; DMAX; Ten; Paramount Network
  Deportes: Eurosport 1; Eurosport 2; DAZN 1; DAZN 2; DAZN F1; DAZN LaLiga; M+ LaLiga; M+ LaLiga 2; M+ Liga de Campeones; M+ Deportes; M+ Golf; Teledeporte; Gol Play; Real Madrid TV; Barça TV; Sky Sports F1; Sky Sports Main Event; ESPN; ESPN 2; NBA TV; beIN Sports 1
  Noticias: CNN; CNN en Español; BBC News; Euronews; Al Jazeera English; Fox News; Sky News; Canal 24 Horas
  Documentales: National Geographic; Nat Geo Wild; Discovery Channel; Canal Historia; Odisea; DKiss; Animal Planet; Canal Cocina
  Infantil: Clan TVE; Boing; Disney Channel; Disney Junior; Nickelodeon; Nick Jr; Cartoon Network; Baby TV
  Cine: Canal Hollywood; TCM; AXN; AXN White; Fox; Warner TV; Syfy; Calle 13; Comedy Central; M+ Estrenos; M+ Acción; M+ Comedia; SundanceTV; Somos; Star Channel
`)

const qualities = ['4K', 'FHD', 'HD', 'SD']
/** How providers write the same title. */
const spellings: ((title: string, year: string) => string)[] = [
  (title, year) => `${title}${year && ` (${year})`}`,
  (title, year) => `ES| ${title}${year && ` (${year})`} 4K`,
  (title, year) => `ES - ${title}${year && ` (${year})`}`,
  (title, year) => `${title}${year && ` - ${year}`} FHD`,
  (title, year) => `|LAT| ${title}${year && ` (${year})`}`,
  (title, year) => `EN: ${title}${year && ` [${year}]`}`,
]

const nouns =
  'casa noche amor muerte vida hombre mujer ciudad guerra mundo juego señor rey reina perro gato tren barco isla mar secreto camino cielo fuego sangre sombra luna sol hijo hija padre madre familia amigo policía ladrón doctor profesor verano invierno viaje papel dragón anillo trono león caballero espía robot bosque montaña río fiesta boda verdad mentira sueño promesa venganza justicia libertad corazón alma ángel diablo demonio bruja fantasma monstruo héroe'.split(
    ' ',
  )
const words =
  'love night house last dark city day girl boy man woman king queen road star black white red blue lost dead wild secret summer winter home game war world time heart blood moon fire water stone island river street mountain king dragon angel devil ghost hunter killer stranger things island friends office crown witch'.split(
    ' ',
  )
const ends =
  'eterno perdido oculto prohibido salvaje final perfecto imposible invisible oscuro blanco negro rojo azul'.split(
    ' ',
  )

/**
 * About 58,000 items like those of a provider in Spain: well-known titles in their various spellings, among many titles
 * with the same words.
 */
export function realList(): StreamItem[] {
  const random = seededRandom(7)
  const one = <T>(of: readonly T[]) => of[Math.floor(random() * of.length)]!
  const items: StreamItem[] = []
  const add = (type: StreamType, name: string, categoryName: string, fields: Partial<NewStreamItem> = {}) =>
    items.push(
      newStreamItem({ type, name, categoryName, url: `http://h/${type}/${items.length}`, ...fields }),
    )
  const capital = (word: string) => word[0]!.toUpperCase() + word.slice(1)
  const filler = () =>
    one([
      () =>
        `${one(['El', 'La', 'Un', 'Una'])} ${one(nouns)} ${one(['de', 'del', 'en', 'y', 'sin'])} ${one(nouns)}`,
      () => `${capital(one(nouns))} ${one(ends)}`,
      () => `${capital(one(nouns))} de ${one(nouns)} ${1 + Math.floor(random() * 3)}`,
      () => `The ${capital(one(words))} ${capital(one(words))}`,
      () => `${capital(one(words))} of the ${capital(one(words))}`,
      () => `${capital(one(words))} ${capital(one(words))} ${capital(one(words))}`,
    ])()
  const year = () => 1950 + Math.floor(random() * 75)
  const group = (label: string) => `ES | ${label.toUpperCase()}`
  const known = (type: StreamType, list: string[], copies: number) => {
    for (const line of list) {
      const [label = '', titles = ''] = line.split(/: (.*)/)
      for (const title of titles.split('; ')) {
        const [, name = title, released = ''] = /^(.*) \((\d{4})\)$/.exec(title) ?? []
        for (let i = 0; i < copies; i++) add(type, one(spellings)(name, released), group(label))
      }
    }
  }
  for (let i = 0; i < 20_000; i++)
    add('movie', `${one(spellings)(filler(), `${year()}`)}`, `ES | CINE ${year()}`)
  known('movie', films, 2)
  for (let i = 0; i < 20_000; i++) add('movie', `${one(spellings)(filler(), `${year()}`)}`, `VOD ${year()}`)
  for (let i = 0; i < 5000; i++) add('series', one(spellings)(filler(), ''), `SERIES ${year()}`)
  known('series', series, 1)
  for (let i = 0; i < 5000; i++) add('series', one(spellings)(filler(), ''), `SERIES ${year()}`)
  for (let i = 0; i < 7000; i++)
    add('live', `${one(['FR', 'DE', 'IT', 'PT', 'US'])}: ${filler()} TV ${one(qualities)}`, `TV ${i % 90}`)
  for (const line of channels) {
    const [label = '', names = ''] = line.split(/: (.*)/)
    for (const name of names.split('; '))
      for (const quality of ['SD', 'HD', 'FHD', '4K'])
        add('live', `ES: ${name} ${quality}`, group(label), { qualityTag: quality })
  }
  return items
}
