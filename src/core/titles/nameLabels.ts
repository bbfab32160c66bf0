/** Labels that providers add to a title, in upper or lower case. No title ends with one of these. */
const sureLabels = new Set(
  (
    '4K 8K UHD FHD QHD FULLHD HD SD HDR HDR10 HDR10+ HEVC AVC H264 H265 X264 X265 XVID 10BIT 2160P 1440P 1080P 1080I ' +
    '720P 576P 480P 360P REMUX BLURAY BLU-RAY BDRIP BRRIP DVDRIP WEBRIP WEB-DL WEBDL HDTV HDRIP HDCAM AAC AC3 EAC3 ' +
    'DDP5 TRUEHD ATMOS DV ESP LATAM LATINO CASTELLANO VOS VOSE VOSI SUBTITULADO SUBTITULADA DOBLADO DOBLADA DUAL MULTI ' +
    'MULTIAUDIO MULTISUB AUDIO ESPAÑOL SPANISH NETFLIX MICROHD DUBLADO LEGENDADO TRUEFRENCH مترجم مدبلج'
  ).split(' '),
)

/** Countries and languages, only in capitals: a title may end with "Es". */
const languageLabels = new Set(
  (
    'ES SPA CAST LAT MX ARG AR COL CHI PE BR PT POR EN ENG UK US USA GB CA AU IE FR FRA DE GER AT CH BE NL ITA GR ' +
    'SE DK NO FI PL RO RU TR BG HR HU CZ SK RS MK AL UA IL IR AF PK IN KR JP CN TH PH VN KU EG KSA UAE VO VOSTFR VF VFF VFQ FRENCH'
  ).split(' '),
)

/** Platforms and rarer marks, only in capitals: a title may end with "Sub". */
const capitalLabels = new Set(
  (
    'SUB SUBS DUB HQ LQ DVD TS AVI DTS NF AMZ AMZN HBO HTB DP DSN DSNP DISNEY DISNEY+ D+ ATV ATV+ APPLE+ VOD PELI ' +
    'PELIS PELICULA PELICULAS SERIES EXTENDED UNCUT UNRATED REMASTERED SBS HSBS'
  ).split(' '),
)

/**
 * These only count as labels if brackets or separators set them apart from the title: "Johnny English", "Mad Max",
 * "Vanilla Sky" and "It" are titles.
 */
const apartLabels = new Set(
  (
    'IT CAT ENGLISH WEB CAM MAX SKY PRIME APPLE CINE FILM MOVIE MOVIES SERIE 3D IMAX ESTRENO ESTRENOS AMAZON VIDEO ' +
    'ANIME INFANTIL PELÍCULA PLUS RAKUTEN SHO SKYSHO SKST PMTP PCOK STZ STARZ AMC MRVL OSN SHAHID CRN TOP NEW KIDS ' +
    "PARAMOUNT HULU VIX MOVISTAR FILMIN VERSION VERSIÓN EXTENDIDA REMASTERIZADA DIRECTOR'S CUT"
  ).split(' '),
)

/** "P+", "MOVISTAR+": how platforms name themselves. */
const isPlatform = (word: string) => /^\p{Lu}+\+$/u.test(word)

/** Replaces special characters with plain ones: "HD" for "ᴴᴰ". */
const plain = (word: string) => (/^[ -~]*$/.test(word) ? word : word.normalize('NFKC'))

export const isSureLabel = (word: string): boolean => sureLabels.has(plain(word).toUpperCase())

export const isCapitalLabel = (word: string): boolean =>
  languageLabels.has(plain(word)) || capitalLabels.has(plain(word))

export const isLanguageLabel = (word: string): boolean =>
  languageLabels.has(plain(word)) || /^(?:ESP|LATAM|LATINO|CASTELLANO|SPANISH|VOSE?)$/i.test(plain(word))

/**
 * The country in brackets after a title, such as "(US)", which distinguishes remakes of series. Other codes in
 * brackets, such as "(FR)", name a language.
 */
export const countryBehind = (name: string): string | undefined =>
  /.[([](US|UK|USA|GB|AU|NZ|CA|IE)[)\]]/.exec(name)?.[1]

/** The labels by which viewers choose a version. */
export const isVersionLabel = (word: string): boolean =>
  /^(?:[48]K|3D|[UFQ]?HD|SD|HDR(?:10\+?)?|\d{3,4}[PI]|CASTELLANO|LATINO|DUAL|VOSE?|SUBTITULAD[AO])$/i.test(
    plain(word),
  )

/** Splits combined labels: "4K-ES", "EN/FR", "Spanish Dual". */
export const labelsIn = (text: string): string[] => text.split(/[\s/,.:|–]+|-(?!DL|RAY)/i).filter(Boolean)

/** Whether a text in brackets or between separators consists only of labels. */
export function areLabels(text: string): boolean {
  const words = labelsIn(text)
  return (
    words.length > 0 &&
    words.every(
      word => isSureLabel(word) || isCapitalLabel(word) || apartLabels.has(plain(word)) || isPlatform(word),
    )
  )
}
