/** What a picture surface tells the player over its line; pictures and subtitles come back. */
export type SurfaceMessage =
  /** How large it is, in pixels of the screen, and whether the picture shall cover it or fit into it. */
  | { width: number; height: number; cover: boolean }
  /** The oldest picture on its way has been drawn. */
  | 'shown'

/** Besides pictures, which are bytes. */
export type SurfaceText =
  /** Empty when nothing is said. */
  | { subtitle: string }
  /** Whose pictures follow: the address as the page has asked for it. */
  | { stream: string }

export interface FrameSize {
  readonly width: number
  readonly height: number
}

/** The picture that a surface needs: never larger than the video, and never larger than what can be seen of it. */
export function frameSizeFor(video: FrameSize, surface?: FrameSize & { cover: boolean }): FrameSize {
  if (!surface) return video
  const scales = [surface.width / video.width, surface.height / video.height]
  return evenSize(video, Math.min(1, surface.cover ? Math.max(...scales) : Math.min(...scales)))
}

/** Colours are packed for pairs of pixels. */
export function evenSize({ width, height }: FrameSize, scale: number): FrameSize {
  const even = (length: number) => Math.max(2, Math.round((length * scale) / 2) * 2)
  return { width: even(width), height: even(height) }
}
