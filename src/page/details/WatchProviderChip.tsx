import { offerKindLabel, type WatchProviderOffer } from '../../core/discovery/watchProviders'
import { Artwork } from '../ui/artwork/Artwork'
import { FocusTarget } from '../ui/focus'
import { Icon } from '../ui/icons/Icon'
import styles from './WatchProviderChip.module.css'

interface Props {
  provider: WatchProviderOffer
  /** Undefined if there is no link to the service. */
  onSelect: (() => void) | undefined
}

/** A streaming service and what it offers, for phones and tablets. */
export const WatchProviderChip = ({ provider, onSelect }: Props) => {
  const content = (
    <>
      <div className={styles.logo}>
        <Artwork src={provider.logoUrl} shownWidth={24} fallback={<Icon name="series" size={14} />} />
      </div>
      <div className={styles.service}>
        <strong>{provider.providerName}</strong>
        {provider.offers.length > 0 && <small>{provider.offers.map(offerKindLabel).join(' · ')}</small>}
      </div>
    </>
  )
  return onSelect ? (
    <FocusTarget label={provider.providerName} className={styles.provider} onSelect={onSelect}>
      {content}
    </FocusTarget>
  ) : (
    <div className={styles.provider}>{content}</div>
  )
}
