import { observer } from 'mobx-react-lite'
import { Fragment, type ReactNode, useEffect, useState } from 'react'
import { formatHourMinute } from '../../core/time/dateText'
import type { EpgProgramme } from '../../device/api'
import type { CatalogScreenState } from '../library/phone/CatalogScreenState'
import { FocusTarget } from '../ui/focus'
import { Icon } from '../ui/icons/Icon'
import { ProgressRing } from '../ui/states/ProgressRing'
import { useAppObjects } from '../window/AppObjects'
import { ChannelGuide, isOnAir, slotOf } from './ChannelGuide'
import styles from './GuidePanel.module.css'
import { guidePanelMode } from './guidePanelMode'
import type { LivePreview } from './LivePreview'

interface Props {
  screen: CatalogScreenState
  preview: LivePreview
}

/** Shows the channel's guide or the user's favourite groups below the preview. */
export const GuidePanel = observer(({ screen, preview }: Props) => {
  const { guide: service, preferences } = useAppObjects()
  const [guide] = useState(() => new ChannelGuide(service, () => preview.channel))
  useEffect(() => guide.follow(), [guide])
  const mode = guidePanelMode(preferences)
  if (mode === 'groups') {
    return (
      <Card title="Mis grupos">
        <FavoriteGroups screen={screen} />
      </Card>
    )
  }
  const { channel } = preview
  return (
    <Card title={`EPG · ${channel?.name ?? 'Canal'}`}>
      {channel && guide.isLoading ? (
        <p className={styles.loading}>
          <ProgressRing size={14} />
          Cargando guía...
        </p>
      ) : guide.programmes.length > 0 ? (
        <Programmes guide={guide} />
      ) : (
        <>
          <p className={styles.nothing}>Sin información EPG para este canal.</p>
          {mode === 'auto' && (
            <>
              <p className={styles.hint}>Mientras tanto, puedes saltar rápido a tus grupos favoritos:</p>
              <FavoriteGroups screen={screen} />
            </>
          )}
        </>
      )}
    </Card>
  )
})

const Card = ({ title, children }: { title: string; children: ReactNode }) => (
  <div className={styles.card}>
    <h2 className={styles.title}>{title}</h2>
    {children}
  </div>
)

const Programmes = observer(({ guide }: { guide: Pick<ChannelGuide, 'programmes' | 'now'> }) => {
  const { programmes, now } = guide
  return (
    <>
      <p className={styles.now}>Ahora {formatHourMinute(now)} · Guía próximas horas</p>
      <div className={styles.scroller}>
        {programmes.map((programme, index) => {
          const slot = slotOf(programme)
          const previous = programmes[index - 1]
          return (
            // Some guides list a programme twice, so the start time alone isn't unique.
            <Fragment key={`${index} ${programme.start}`}>
              {(!previous || slotOf(previous) !== slot) && <h3 className={styles.slot}>Tramo {slot}</h3>}
              <Programme programme={programme} isOnAir={isOnAir(programme, now)} />
            </Fragment>
          )
        })}
      </div>
    </>
  )
})

const Programme = ({ programme, isOnAir }: { programme: EpgProgramme; isOnAir: boolean }) => (
  <div className={styles.programme} aria-current={isOnAir}>
    <span className={styles.time}>
      {formatHourMinute(programme.start)}-{formatHourMinute(programme.stop)}
    </span>
    <div>
      <p className={styles.name}>{programme.title}</p>
      {isOnAir && <p className={styles.onAir}>EN EMISIÓN</p>}
    </div>
  </div>
)

const FavoriteGroups = observer(({ screen }: { screen: CatalogScreenState }) => {
  const { favorites } = screen.groups
  if (favorites.length === 0) {
    return (
      <p className={styles.noGroups}>
        No tienes grupos favoritos todavía.
        <br />
        Puedes marcarlos desde ALL GROUPS.
      </p>
    )
  }
  return (
    <div className={`${styles.scroller} ${styles.groups}`}>
      {favorites.map(name => (
        <FocusTarget
          key={name}
          label={`guide_group_${name}`}
          className={styles.group}
          aria-current={screen.view !== 'favorites' && screen.group === name}
          onSelect={() => screen.selectGroup(name)}
        >
          <Icon name="folder" size={18} />
          <span>{name}</span>
        </FocusTarget>
      ))}
    </div>
  )
})
