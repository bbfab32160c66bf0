/** What is on. Nothing here fails: what can't be had is null or empty. */
export interface GuideApi {
  /** From the guide file at this address, with account placeholders. It is fetched when somebody first asks. */
  nowOn(address: string, channel: GuideChannel): Promise<EpgNowInfo | null>
  upcoming(address: string, channel: GuideChannel, span: GuideSpan): Promise<EpgProgramme[]>
  /** From the cloud guide, which knows channels by their guide id alone. */
  cloudNowOn(guideId: string): Promise<EpgNowInfo | null>
  cloudUpcoming(guideId: string, span: GuideSpan): Promise<EpgProgramme[]>
}

export interface GuideChannel {
  name: string
  /** What its list says that the guides call it. */
  guideId?: string
}

/** Programmes from now on. */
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

/** The programme that is on now. */
export interface EpgNowInfo extends EpgProgramme {
  /** Null when nothing is known to follow. */
  nextTitle: string | null
}
