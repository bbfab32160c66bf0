export type OfferKind = 'subscription' | 'rent' | 'buy' | 'free' | 'ads'

/** A streaming service that shows a title. */
export interface WatchProviderOffer {
  /** As the metadata service counts streaming services. */
  providerId: number
  providerName: string
  /** Empty when it has none. */
  logoUrl: string
  offers: OfferKind[]
}

/** Where a title can be watched in one country. */
export interface WatchProviders {
  providers: WatchProviderOffer[]
  /** The page that leads to all of them; missing when nothing could be learnt. */
  link?: string
}
