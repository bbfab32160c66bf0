import { HttpError } from './http'

/** At most so many pixels are unpacked: a small file can claim to be a huge picture. */
const maxPixels = 100_000_000

/** The picture no wider than asked, as JPEG, or as WebP when it is transparent. Fails when it is no picture. */
export async function scaledPicture(source: Uint8Array, width: number): Promise<Uint8Array> {
  const sharp = await loadSharp()
  try {
    const picture = sharp(source, { failOn: 'truncated', limitInputPixels: maxPixels, sequentialRead: true })
    const { hasAlpha } = await picture.metadata()
    const scaled = picture
      .autoOrient()
      .resize({ width, height: width * 4, fit: 'inside', withoutEnlargement: true })
    // Titles on posters are often red on dark: at half the colour resolution they fray.
    const packed = hasAlpha
      ? scaled.webp({ quality: 90, effort: 1 })
      : scaled.jpeg({ quality: 86, chromaSubsampling: '4:4:4' })
    return await packed.toBuffer()
  } catch (cause) {
    throw new HttpError('answer', 'This is no picture', { cause })
  }
}

let loading: Promise<typeof import('sharp').default> | undefined

/** Loaded with the first picture: it takes a while, and the window shall open before. */
function loadSharp() {
  loading ??= import('sharp').then(({ default: sharp }) => {
    // Each picture is asked for once, and several are worked on side by side anyway.
    sharp.cache(false)
    sharp.concurrency(1)
    return sharp
  })
  return loading
}
