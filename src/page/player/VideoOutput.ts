import { action, makeObservable, observable } from 'mobx'
import type { SurfaceMessage } from '../../core/player/surface'

export type FramesRequest = { address: string; track?: WritableStream<VideoFrame> } | { size: SurfaceMessage }
/** A canvas gets the picture itself. */
export type FramesReport = { subtitle: string } | { drawn: string; bitmap?: ImageBitmap }

/** Chromium's way to make a stream of pictures; other browsers get a canvas. */
interface TrackGenerator extends MediaStreamTrack {
  writable: WritableStream<VideoFrame>
}
declare const MediaStreamTrackGenerator: (new (init: { kind: 'video' }) => TrackGenerator) | undefined

/** The pictures and subtitles of one player, from its first stream to its end. `VideoView` shows them. */
export class VideoOutput {
  readonly #frames = new Worker(new URL('./frames.worker.ts', import.meta.url), { type: 'module' })
  /** For a `<video>`; without it, pictures are drawn on the canvas. */
  readonly video?: MediaStream
  #element?: HTMLVideoElement | HTMLCanvasElement
  subtitle = ''
  /** The address whose picture is to be seen; empty before the first. */
  stream = ''
  /** In a small window of its own. */
  isInPicture = false

  constructor(readonly id: string) {
    this.#frames.onmessage = ({ data }: MessageEvent<FramesReport>) => this.receive(data)
    const address = `ws://${location.host}/video?player=${id}`
    if (typeof MediaStreamTrackGenerator === 'undefined') this.#send({ address })
    else {
      const track = new MediaStreamTrackGenerator({ kind: 'video' })
      this.video = new MediaStream([track])
      this.#send({ address, track: track.writable }, [track.writable])
    }
    makeObservable(this, {
      subtitle: observable,
      stream: observable,
      isInPicture: observable,
      receive: action,
      noticePicture: action,
    })
  }

  /** How much of the screen shows it: no larger picture is made. */
  fit(width: number, height: number, cover: boolean) {
    this.#send({ size: { width, height, cover } })
  }

  /** The element of the view that shows it, until the returned function is called or another view takes over. */
  drawOn(element: HTMLVideoElement | HTMLCanvasElement): () => void {
    if (element instanceof HTMLVideoElement) {
      element.poster = stillOf(this.#element)
      element.srcObject = this.video!
      element.onleavepictureinpicture = () => {
        this.noticePicture(false)
        // Who closes the small window stops the element with it, which would keep its last picture.
        element.play().catch(() => {})
      }
    }
    this.#element = element
    return () => {
      if (this.#element !== element) return
      // The browser would go on showing the last picture there.
      this.leavePictureInPicture()
      this.#element = undefined
    }
  }

  get canEnterPictureInPicture(): boolean {
    return this.#element instanceof HTMLVideoElement && document.pictureInPictureEnabled
  }

  /** Into a small window of its own above all others; false where the browser refuses. */
  async enterPictureInPicture(): Promise<boolean> {
    const video = this.#element
    if (!(video instanceof HTMLVideoElement) || !this.canEnterPictureInPicture) return false
    if (document.pictureInPictureElement === video) return true
    const isInPicture = await video.requestPictureInPicture().then(
      () => true,
      () => false,
    )
    this.noticePicture(isInPicture)
    return isInPicture
  }

  noticePicture(isInPicture: boolean) {
    this.isInPicture = isInPicture
  }

  /** Back to where it came from. */
  leavePictureInPicture() {
    if (!this.#element || document.pictureInPictureElement !== this.#element) return
    document.exitPictureInPicture().catch(() => {})
  }

  dispose() {
    this.#frames.terminate()
    for (const track of this.video?.getTracks() ?? []) track.stop()
  }

  receive(report: FramesReport) {
    if ('subtitle' in report) {
      this.subtitle = report.subtitle
      return
    }
    if (report.bitmap) this.#draw(report.bitmap)
    this.stream = report.drawn
  }

  #draw(bitmap: ImageBitmap) {
    const canvas = this.#element
    if (!(canvas instanceof HTMLCanvasElement)) return bitmap.close()
    if (canvas.width !== bitmap.width) canvas.width = bitmap.width
    if (canvas.height !== bitmap.height) canvas.height = bitmap.height
    canvas.getContext('bitmaprenderer')!.transferFromImageBitmap(bitmap)
  }

  #send(request: FramesRequest, transfer: Transferable[] = []) {
    this.#frames.postMessage(request, transfer)
  }
}

/** What a larger view shows until the next picture arrives there. */
function stillOf(view: HTMLVideoElement | HTMLCanvasElement | undefined): string {
  if (!(view instanceof HTMLVideoElement) || !view.videoWidth) return ''
  const still = document.createElement('canvas')
  still.width = view.videoWidth
  still.height = view.videoHeight
  still.getContext('2d')!.drawImage(view, 0, 0)
  return still.toDataURL('image/jpeg', 0.8)
}
