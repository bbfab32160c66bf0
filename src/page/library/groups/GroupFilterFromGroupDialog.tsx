/*
 * Lets the user turn one group's name into a prefix filter. The text and the mode are a local
 * draft, and the number of matching groups is counted again on each render. Confirming combines
 * the draft with the given patterns and passes the result to `onClose`; cancelling calls it
 * without any. Nothing is stored here, so saving is up to the caller.
 */
import { type CSSProperties, useState } from 'react'
import { withPatternMode } from '../../../core/groups/patternMode'
import { countGroupsWithPrefix, type GroupPatterns, groupPrefixOf } from '../../../core/groups/prefixFilter'
import { TvDialogButton } from '../../ui/dialogs'
import { FocusTarget } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import type { IconName } from '../../ui/icons/icons'
import { GroupPatternField } from './GroupPatternField'
import styles from './groupFilterDialogs.module.css'

interface Props {
  /** The group whose name suggests the prefix. */
  groupName: string
  /** All groups of the section, including those hidden by the current filter. */
  groupNames: readonly string[]
  patterns: GroupPatterns
  /**
   * Receives neither the text nor the mode, so the draft is not carried over.
   */
  onManageAll: () => void
  /** Called with the new patterns, or without any if the user cancels. */
  onClose: (patterns?: GroupPatterns) => void
}

/**
 * `as const` keeps the two keys and the icon names as literal types, and `satisfies` checks them
 * without widening. The type of `mode` below is taken from these keys.
 */
const modes = {
  include: { color: '#81c995', icon: 'watched', title: 'Mostrar solo' },
  exclude: { color: 'var(--favorite)', icon: 'hidden', title: 'Ocultar' },
} as const satisfies Record<string, { color: string; icon: IconName; title: string }>

/** Suggests a filter for all groups whose names start with the same prefix as the given group. */
export function GroupFilterFromGroupDialog({ groupName, groupNames, patterns, ...on }: Props) {
  // The prefix is only a starting value: it is worked out on the first render, so later renders
  // don't overwrite what the user types.
  const [pattern, setPattern] = useState(() => groupPrefixOf(groupName))
  const [mode, setMode] = useState<keyof typeof modes>('include')
  // Counts over all groups of the section, so groups that the current filter hides are included.
  // At 0 the confirm button gets no handler, and a pattern without matches can't be activated.
  const count = countGroupsWithPrefix(pattern, groupNames)
  return (
    <div className={styles.dialog} data-small>
      <h2 className={styles.title}>
        <Icon name="activeFilter" size={16} />
        FILTRO DETECTADO
      </h2>
      <div className={styles.pattern}>
        <GroupPatternField value={pattern} onChanged={setPattern} />
        <p className={styles.matches} data-none={count === 0 || undefined}>
          {count === 0 ? 'Sin grupos coincidentes' : `${count} grupos coinciden con este patrón`}
        </p>
      </div>
      <div className={styles.pair}>
        {(['include', 'exclude'] as const).map(option => (
          <ModeOption
            key={option}
            {...modes[option]}
            isChosen={mode === option}
            autofocus={option === 'include'}
            onSelect={() => setMode(option)}
          />
        ))}
      </div>
      <div className={styles.pair}>
        <TvDialogButton
          label="Activar filtro"
          primary
          color={modes[mode].color}
          onSelect={count > 0 ? () => on.onClose(withPatternMode(patterns, pattern.trim(), mode)) : undefined}
        />
        <TvDialogButton label="Gestionar todos" onSelect={on.onManageAll} />
      </div>
      <TvDialogButton label="Cancelar" onSelect={() => on.onClose()} />
    </div>
  )
}

interface ModeOptionProps {
  color: string
  icon: IconName
  title: string
  isChosen: boolean
  autofocus: boolean
  onSelect: () => void
}

/**
 * `target` carries `autofocus` and `onSelect` on to FocusTarget. The colour travels as the custom
 * property `--mode`, which needs the cast because CSSProperties doesn't list custom properties.
 */
const ModeOption = ({ color, icon, title, isChosen, ...target }: ModeOptionProps) => (
  <FocusTarget
    {...target}
    label={`gf_${title}`}
    selectKeys={({ key }) => key === 'ok'}
    className={styles.mode}
    style={{ '--mode': color } as CSSProperties}
    aria-pressed={isChosen}
  >
    <Icon name={icon} size={18} />
    <span className={styles.modeTitle}>{title}</span>
    <span className={styles.modeCaption}>estos grupos</span>
  </FocusTarget>
)
