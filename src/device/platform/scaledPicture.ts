import { HttpError } from './http'

/** The maximum number of pixels to decode: a small file can claim to be a huge picture. */
const maxPixels = 100_000_000

/** Scales a picture down to this width, as JPEG, or as WebP if it is transparent. Throws if it isn't a picture. */
export async function scaledPicture(source: Uint8Array, width: number): Promise<Uint8Array> {
  const sharp = await loadSharp()
  try {
    const picture = sharp(source, { failOn: 'truncated', limitInputPixels: maxPixels, sequentialRead: true })
    const { hasAlpha } = await picture.metadata()
    const scaled = picture
      .autoOrient()
      .resize({ width, height: width * 4, fit: 'inside', withoutEnlargement: true })
    // The JPEG keeps the full colour resolution: with half of it, red titles on dark posters, which are common, look
    // frayed.
    const packed = hasAlpha
      ? scaled.webp({ quality: 90, effort: 1 })
      : scaled.jpeg({ quality: 86, chromaSubsampling: '4:4:4' })
    return await packed.toBuffer()
  } catch (cause) {
    throw new HttpError('answer', 'The response is not an image', { cause })
  }
}

let loading: Promise<typeof import('sharp').default> | undefined

/** Loads the library with the first picture: this takes a while, and the window should open first. */
function loadSharp() {
  loading ??= import('sharp').then(({ default: sharp }) => {
    // A cache is useless, because each picture is requested only once. One thread for each picture is enough, because
    // several pictures are processed in parallel.
    sharp.cache(false)
    sharp.concurrency(1)
    return sharp
  })
  return loading
}
