/**
 * Messages to the player from a surface, the part of a page that shows a video. The player sends back pictures and
 * subtitles.
 */
export type SurfaceMessage =
  /** The surface's size in screen pixels, and whether the picture should cover the surface or fit into it. */
  | { width: number; height: number; cover: boolean }
  /** The oldest picture in transit has been drawn. */
  | 'shown'

/** Text messages that the surface receives. Pictures arrive as bytes. */
export type SurfaceText =
  /** The current subtitle; empty if there is none. */
  | { subtitle: string }
  /** The stream that the following pictures belong to: its address as requested by the page. */
  | { stream: string }

export interface FrameSize {
  readonly width: number
  readonly height: number
}

/** The size at which a picture covers the surface or fits into it, but never larger than the video itself. */
export function frameSizeFor(video: FrameSize, surface?: FrameSize & { cover: boolean }): FrameSize {
  if (!surface) return video
  const scales = [surface.width / video.width, surface.height / video.height]
  return evenSize(video, Math.min(1, surface.cover ? Math.max(...scales) : Math.min(...scales)))
}

/** Scales a picture to an even width and height, because colours are stored for pairs of pixels. */
export function evenSize({ width, height }: FrameSize, scale: number): FrameSize {
  const even = (length: number) => Math.max(2, Math.round((length * scale) / 2) * 2)
  return { width: even(width), height: even(height) }
}
