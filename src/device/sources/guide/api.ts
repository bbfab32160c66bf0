/**
 * Tells which programmes are on now and next. Anything that can't be loaded is null or empty, but calls fail if the
 * guide's thread dies.
 */
export interface GuideApi {
  /**
   * The current programme, from the guide file at this address. The address has account placeholders; the file is
   * downloaded on the first request.
   */
  nowOn(address: string, channel: GuideChannel): Promise<EpgNowInfo | null>
  upcoming(address: string, channel: GuideChannel, span: GuideSpan): Promise<EpgProgramme[]>
  /** The current programme, from the cloud guide, which only knows channels by their guide id. */
  cloudNowOn(guideId: string): Promise<EpgNowInfo | null>
  cloudUpcoming(guideId: string, span: GuideSpan): Promise<EpgProgramme[]>
}

export interface GuideChannel {
  name: string
  /** The channel's id in programme guides, according to its list. */
  guideId?: string
}

/** Selects programmes that are on now or start within `spanMs`, but no more than `limit`. */
export interface GuideSpan {
  spanMs: number
  limit: number
}

/** One programme of a channel. Times are milliseconds since the epoch. */
export interface EpgProgramme {
  title: string
  start: number
  stop: number
}

export interface EpgNowInfo extends EpgProgramme {
  /** Null if the next programme is unknown. */
  nextTitle: string | null
}
