import type { TitleKind } from '../catalog'
import type { KnownTitle } from './sameTitle'

/** Year, title in Spain, original title and, if that isn't English, the English one. */
const films = `
1972 El padrino = The Godfather
1974 El padrino: Parte II = The Godfather Part II
1990 El padrino: Parte III = The Godfather Part III
1984 Dune
2021 Dune
2024 Dune: Parte dos = Dune: Part Two
2008 Iron Man
2010 Iron Man 2
2013 Iron Man 3
1999 Matrix = The Matrix
2003 Matrix Reloaded = The Matrix Reloaded
2003 Matrix Revolutions = The Matrix Revolutions
2021 Matrix Resurrections = The Matrix Resurrections
1979 Alien, el octavo pasajero = Alien
1986 Aliens: El regreso = Aliens
1992 Alien³
1997 Alien: Resurrección = Alien Resurrection
2017 Alien: Covenant
2024 Alien: Romulus
1982 Blade Runner
2017 Blade Runner 2049
1917 Cleopatra
1934 Cleopatra
1963 Cleopatra
2019 1917
2009 2012
2006 300
2014 300: El origen de un imperio = 300: Rise of an Empire
1968 2001: Una odisea del espacio = 2001: A Space Odyssey
1984 2010: Odisea dos = 2010
1990 It = It
2017 It
2019 It: Capítulo 2 = It Chapter Two
2009 Up
1931 M, el vampiro de Düsseldorf = M = M
2007 [REC]
2009 [REC]²
2012 [REC]³: Génesis = [REC]³ Génesis = [REC]³: Genesis
2019 Nosotros = Us
2022 X
1979 10, la mujer perfecta = 10
1981 Halloween II
1978 La noche de Halloween = Halloween
2018 La noche de Halloween = Halloween
2021 Halloween Kills
2017 Verano 1993 = Estiu 1993 = Summer 1993
2020 Wonder Woman 1984
2017 Wonder Woman
1977 La guerra de las galaxias = Star Wars
1980 El imperio contraataca = The Empire Strikes Back
1983 El retorno del Jedi = Return of the Jedi
2015 Star Wars: El despertar de la Fuerza = Star Wars: The Force Awakens
2016 Rogue One: Una historia de Star Wars = Rogue One: A Star Wars Story
2001 El señor de los anillos: La comunidad del anillo = The Lord of the Rings: The Fellowship of the Ring
2002 El señor de los anillos: Las dos torres = The Lord of the Rings: The Two Towers
2003 El señor de los anillos: El retorno del rey = The Lord of the Rings: The Return of the King
1978 El señor de los anillos = The Lord of the Rings
2012 El hobbit: Un viaje inesperado = The Hobbit: An Unexpected Journey
2010 Harry Potter y las Reliquias de la Muerte - Parte 1 = Harry Potter and the Deathly Hallows: Part 1
2011 Harry Potter y las Reliquias de la Muerte - Parte 2 = Harry Potter and the Deathly Hallows: Part 2
2001 Harry Potter y la piedra filosofal = Harry Potter and the Philosopher's Stone
2003 Kill Bill: Volumen 1 = Kill Bill: Vol. 1
2004 Kill Bill: Volumen 2 = Kill Bill: Vol. 2
1994 El rey león = The Lion King
2019 El rey león = The Lion King
2024 Mufasa: El rey león = Mufasa: The Lion King
1991 La bella y la bestia = Beauty and the Beast
2017 La bella y la bestia = Beauty and the Beast
1946 La bella y la bestia = La Belle et la Bête = Beauty and the Beast
1992 Aladdín = Aladdin
2019 Aladdin
1995 Toy Story
1999 Toy Story 2
2010 Toy Story 3
2019 Toy Story 4
2001 Shrek
2004 Shrek 2
2007 Shrek Tercero = Shrek the Third
2002 Ice Age: La edad de hielo = Ice Age
2006 Ice Age 2: El deshielo = Ice Age: The Meltdown
2002 Spider-Man
2004 Spider-Man 2
2007 Spider-Man 3
2012 The Amazing Spider-Man
2017 Spider-Man: Homecoming
2019 Spider-Man: Lejos de casa = Spider-Man: Far from Home
2021 Spider-Man: No Way Home
2018 Spider-Man: Un nuevo universo = Spider-Man: Into the Spider-Verse
1989 Batman
1992 Batman vuelve = Batman Returns
2005 Batman Begins
2008 El caballero oscuro = The Dark Knight
2012 El caballero oscuro: La leyenda renace = The Dark Knight Rises
2022 The Batman
2016 Batman v Superman: El amanecer de la justicia = Batman v Superman: Dawn of Justice
2012 Los Vengadores = The Avengers
2018 Vengadores: Infinity War = Avengers: Infinity War
2019 Vengadores: Endgame = Avengers: Endgame
1998 Los vengadores = The Avengers
2019 Joker
2024 Joker: Folie à Deux
1976 Rocky
1979 Rocky II
1982 Rocky III
1985 Rocky IV
1990 Rocky V
2006 Rocky Balboa
1984 Terminator = The Terminator
1991 Terminator 2: El juicio final = Terminator 2: Judgment Day
2003 Terminator 3: La rebelión de las máquinas = Terminator 3: Rise of the Machines
2019 Terminator: Destino oscuro = Terminator: Dark Fate
1979 Mad Max. Salvajes de autopista = Mad Max
2015 Mad Max: Furia en la carretera = Mad Max: Fury Road
2024 Furiosa: de la saga Mad Max = Furiosa: A Mad Max Saga
1985 Regreso al futuro = Back to the Future
1989 Regreso al futuro II = Back to the Future Part II
1990 Regreso al futuro III = Back to the Future Part III
1993 Parque Jurásico = Jurassic Park
2015 Jurassic World
2018 Jurassic World: El reino caído = Jurassic World: Fallen Kingdom
2001 Ocean's Eleven
2004 Ocean's Twelve
2007 Ocean's Thirteen
2018 Ocean's 8
1960 La cuadrilla de los once = Ocean's Eleven
2014 Ocho apellidos vascos = Ocho apellidos vascos = Spanish Affair
2015 Ocho apellidos catalanes = Ocho apellidos catalanes = Spanish Affair 2
2006 El laberinto del fauno = El laberinto del fauno = Pan's Labyrinth
1999 Todo sobre mi madre = Todo sobre mi madre = All About My Mother
2001 Los otros = The Others
2001 Amélie = Le Fabuleux Destin d'Amélie Poulain = Amélie
2011 Intocable = Intouchables = The Intouchables
1997 La vida es bella = La vita è bella = Life Is Beautiful
2017 Perfectos desconocidos = Perfectos desconocidos = Perfect Strangers
2019 Parásitos = 기생충 = Parasite
2003 Oldboy = 올드보이 = Oldboy
2013 Oldboy
2001 El viaje de Chihiro = 千と千尋の神隠し = Spirited Away
1988 Mi vecino Totoro = となりのトトロ = My Neighbor Totoro
1982 E.T., el extraterrestre = E.T. the Extra-Terrestrial
2008 WALL·E
1994 Forrest Gump
1994 Cadena perpetua = The Shawshank Redemption
1999 El club de la lucha = Fight Club
1995 Seven = Se7en
1995 Heat
2010 Origen = Inception
2014 Interstellar
2000 Gladiator (El gladiador) = Gladiator
2024 Gladiator II
1997 Titanic
1953 El hundimiento del Titanic = Titanic
2009 Avatar
2022 Avatar: El sentido del agua = Avatar: The Way of Water
1986 Top Gun (Ídolos del aire) = Top Gun
2022 Top Gun: Maverick
2016 Mascotas = The Secret Life of Pets
2019 Mascotas 2 = The Secret Life of Pets 2
1973 El exorcista = The Exorcist
2023 El exorcista: Creyente = The Exorcist: Believer
2005 V de Vendetta = V for Vendetta
1942 Casablanca
2006 Casino Royale
1967 Casino Royale
2023 Barbie
2023 Oppenheimer
2016 La La Land (La ciudad de las estrellas) = La La Land
2018 Ha nacido una estrella = A Star Is Born
1976 Ha nacido una estrella = A Star Is Born
2001 A todo gas (The Fast and the Furious) = The Fast and the Furious
2023 Fast & Furious X = Fast X
2009 Fast & Furious: Aún más rápido = Fast & Furious
1961 West Side Story
2021 West Side Story
2019 Mujercitas = Little Women
1994 Mujercitas = Little Women
`

const series = `
2013 House of Cards
1990 House of Cards
2004 House = House
2022 La casa del dragón = House of the Dragon
2017 Dark = Dark = Dark
2024 Materia oscura = Dark Matter
2015 Dark Matter
2005 The Office
2001 The Office
2017 La casa de papel = La casa de papel = Money Heist
2022 La casa de papel: Corea = 종이의 집: 공동경제구역 = Money Heist: Korea
2011 Juego de tronos = Game of Thrones
2004 Perdidos = Lost
2018 Perdidos en el espacio = Lost in Space
2008 Breaking Bad
2015 Better Call Saul
2023 The Last of Us
2016 Stranger Things
1994 Friends
2010 The Walking Dead
2015 Fear the Walking Dead
2021 El juego del calamar = 오징어 게임 = Squid Game
2002 CSI: Miami
2000 CSI: Las Vegas = CSI: Crime Scene Investigation
2013 Vikingos = Vikings
2022 Vikingos: Valhalla = Vikings: Valhalla
2016 The Crown
2010 Sherlock
2019 Chernobyl
2017 S.W.A.T.: Los hombres de Harrelson = S.W.A.T.
1972 M*A*S*H
2018 Élite = Élite = Elite
2016 Westworld
2009 V
1984 V
1999 Los Soprano = The Sopranos
1989 Los Simpson = The Simpsons
2014 Fargo
`

export interface WellKnownTitle extends KnownTitle {
  kind: TitleKind
  year: number
  english: string
}

const read = (kind: TitleKind, lines: string): WellKnownTitle[] =>
  lines
    .trim()
    .split('\n')
    .map(line => {
      const [name = '', original = name, english = original] = line.slice(5).split(' = ')
      return { kind, year: Number(line.slice(0, 4)), names: [name, original], english }
    })

/** Films and series that everybody knows, with their sequels, remakes and namesakes. */
export const wellKnownTitles = [...read('movie', films), ...read('series', series)]

export const withoutAccents = (text: string) => text.normalize('NFD').replace(/[\u0300-\u036f]/g, '')

type Write = (name: string, original: string, year: number) => string
const ways = (...writes: Write[]) =>
  writes.map(
    write =>
      ({ names: [name = '', original = ''], year }: WellKnownTitle) =>
        write(name, original, year),
  )

/** Different ways in which providers write a name. */
export const waysWithYear = ways(
  (name, _, year) => `|ES| ${name} (${year}) 4K`,
  (name, _, year) => `ES - ${name} (${year})`,
  (name, _, year) => `4K-ES - ${name} (${year})`,
  (name, _, year) => `[ES] ${name} [${year}]`,
  (name, _, year) => `${name} ${year}`,
  (name, _, year) => `${name} - ${year} [Dual]`.toUpperCase(),
  (name, _, year) => `LAT | ${withoutAccents(name)} (${year}) FHD`,
  (name, _, year) => `${name.normalize('NFD')} (${year}) (Castellano) HD`,
  (_, original, year) => `NF - ${original} (${year})`,
  (_, original, year) => `${original.replace(/[:,]? /g, '.')}.${year}.1080p.BluRay.x264`,
)
export const waysWithoutYear = ways(
  name => `ES| ${name} FHD`,
  name => `EN: ${name} - S01 E02`,
  (_, original) => `${original} 4K [Multi]`,
)

/** Names in lists that differ from the metadata service's, and the title that each one means. */
export const looseNames = `
ES - Alien (1979) = Alien, el octavo pasajero
Mad Max (1979) HD = Mad Max. Salvajes de autopista
El Padrino I (1972) = El padrino
EL PADRINO 2 (1974) = El padrino: Parte II
El Padrino III 1990 = El padrino: Parte III
Dune 2 (2024) = Dune: Parte dos
Dune - Parte 2 (2024) 4K = Dune: Parte dos
Star Wars: Episodio IV - Una nueva esperanza (1977) = La guerra de las galaxias
Star Wars: Episodio V - El imperio contraataca (1980) = El imperio contraataca
Star Wars: Episodio VII - El despertar de la Fuerza (2015) = Star Wars: El despertar de la Fuerza
Avatar 2: El sentido del agua (2022) = Avatar: El sentido del agua
Top Gun 2: Maverick (2022) = Top Gun: Maverick
Vengadores 4: Endgame (2019) = Vengadores: Endgame
Spiderman 2 (2004) = Spider-Man 2
Spiderman No Way Home (2021) = Spider-Man: No Way Home
Shrek 3 (2007) = Shrek Tercero
Ice Age 1 (2002) = Ice Age: La edad de hielo
Ice Age (2002) = Ice Age: La edad de hielo
Terminator 2 (1991) = Terminator 2: El juicio final
Kill Bill 2 (2004) = Kill Bill: Volumen 2
Wall-E (2008) = WALL·E
ET el extraterrestre (1982) = E.T., el extraterrestre
8 apellidos vascos (2014) = Ocho apellidos vascos
REC 2 (2009) = [REC]²
It 2 (2019) = It: Capítulo 2
Gladiator (2000) = Gladiator (El gladiador)
La La Land (2016) = La La Land (La ciudad de las estrellas)
Rogue One (2016) = Rogue One: Una historia de Star Wars
Ocean's 11 (2001) = Ocean's Eleven
Oceans Twelve (2004) = Ocean's Twelve
Harry Potter 1: La piedra filosofal (2001) = Harry Potter y la piedra filosofal
`
  .trim()
  .split('\n')
  .map(line => {
    const [name = '', meant] = line.split(' = ')
    const year = Number(/(\d{4})\)?/.exec(name)?.[1])
    const title = wellKnownTitles.find(({ names, year: made }) => names[0] === meant && made === year)!
    return { name, title }
  })
