import { useEffect, useState } from 'react'
import { buildGroupPatternRows } from '../../../core/groups/groupPatternRows'
import { patternModeOf, withPatternMode } from '../../../core/groups/patternMode'
import type { GroupPatterns } from '../../../core/groups/prefixFilter'
import { TvDialogButton } from '../../ui/dialogs'
import { FocusNode, FocusNodePool, FocusScope, FocusTarget, onKeys } from '../../ui/focus'
import { Icon } from '../../ui/icons/Icon'
import { useDeviceLayout } from '../../window/layout'
import { GroupPatternRow } from './GroupPatternRow'
import styles from './groupFilterDialogs.module.css'

interface Props {
  /** All groups of the section, including those hidden by the current filter. */
  groupNames: readonly string[]
  patterns: GroupPatterns
  /** Called with the new patterns, or without any if the user cancels. */
  onClose: (patterns?: GroupPatterns) => void
}

/**
 * Lists the prefixes that several groups share, and those already in the filter. The user can include a prefix, to show
 * only its groups, or exclude it, to hide them.
 */
export function GroupFilterManagerDialog({ groupNames, patterns: stored, onClose }: Props) {
  const [patterns, setPatterns] = useState(stored)
  // Built only once, so that the rows stay in place while the user changes the patterns.
  const [rows] = useState(() => buildGroupPatternRows(groupNames, [...stored.include, ...stored.exclude]))
  const [nodes] = useState(() => ({
    include: new FocusNodePool('gf_inc'),
    exclude: new FocusNodePool('gf_exc'),
    clear: new FocusNode('gf_clear'),
    list: new FocusNode('gf_list'),
    save: new FocusNode('gf_save'),
    cancel: new FocusNode('gf_cancel'),
  }))
  const { tvLayout } = useDeviceLayout()
  const [isOnButtons, setOnButtons] = useState(false)
  const { include, exclude } = patterns
  const isFiltering = include.length + exclude.length > 0
  const hasRows = rows.length > 0

  const toButtons = () => nodes.save.focus()
  useEffect(() => (hasRows ? nodes.include.nodeAt(0) : nodes.save).focus(), [nodes, hasRows])

  const chipKeys = (row: number, mode: 'include' | 'exclude') => {
    const column = nodes[mode]
    return onKeys(
      {
        up: () => column.nodeAt((row || rows.length) - 1).focus(),
        down: () => (row < rows.length - 1 ? column.nodeAt(row + 1).focus() : toButtons()),
        left: () => nodes.include.nodeAt(row).focus(),
        right: () => nodes.exclude.nodeAt(row).focus(),
      },
      { repeats: true },
    )
  }
  const toggle = (pattern: string, mode: 'include' | 'exclude') =>
    setPatterns(withPatternMode(patterns, pattern, patternModeOf(patterns, pattern) === mode ? 'none' : mode))
  /** Moves the focus back to the button in the list that last had it. */
  const toList = hasRows ? () => nodes.list.focus() : undefined
  const buttonKeys = {
    up: toList,
    // Down wraps around to "Limpiar todo". Up can't reach it: on the first row, Up wraps to the last one.
    down: isFiltering ? () => nodes.clear.focus() : undefined,
  }

  return (
    <FocusScope
      label="group_filters"
      className={styles.dialog}
      onKey={onKeys({ back: () => (isOnButtons || !hasRows ? onClose() : toButtons()) })}
    >
      <div className={styles.titleRow} onFocus={() => setOnButtons(false)}>
        <h2 className={styles.title}>
          <Icon name="filter" size={16} />
          GESTIONAR FILTROS
        </h2>
        {isFiltering && (
          <FocusTarget
            node={nodes.clear}
            className={styles.clear}
            onSelect={() => {
              setPatterns({ include: [], exclude: [] })
              toList?.()
            }}
            onKey={onKeys({ down: toList, up: toButtons })}
          >
            Limpiar todo
          </FocusTarget>
        )}
      </div>
      {tvLayout && (
        <p className={styles.hint}>
          {isOnButtons
            ? '←→ Guardar/Cancelar · OK confirma · ↑ lista · Back salir sin guardar'
            : '↑↓ prefijo · ↓ última fila → Guardar · ←→ Incluir/Excluir · OK alterna · Back → Guardar'}
        </p>
      )}
      {isFiltering && (
        <p className={styles.active}>
          Activos: {include.length} incluir · {exclude.length} excluir
        </p>
      )}
      {hasRows ? (
        <FocusScope node={nodes.list} className={styles.rows} onFocus={() => setOnButtons(false)}>
          {rows.map(({ pattern, count }, row) => (
            <GroupPatternRow
              key={pattern}
              pattern={pattern}
              matchCount={count}
              mode={patternModeOf(patterns, pattern)}
              includeNode={nodes.include.nodeAt(row)}
              excludeNode={nodes.exclude.nodeAt(row)}
              onInclude={() => toggle(pattern, 'include')}
              onExclude={() => toggle(pattern, 'exclude')}
              onIncludeKey={chipKeys(row, 'include')}
              onExcludeKey={chipKeys(row, 'exclude')}
            />
          ))}
        </FocusScope>
      ) : (
        <p className={styles.nothing}>
          {
            'No hay prefijos repetidos en esta sección.\nUsa long-press sobre un grupo para crear un filtro manual.'
          }
        </p>
      )}
      <div className={styles.pair} onFocus={() => setOnButtons(true)}>
        <TvDialogButton
          label="Guardar"
          primary
          node={nodes.save}
          onSelect={() => onClose(patterns)}
          onKey={onKeys({ ...buttonKeys, right: () => nodes.cancel.focus() })}
        />
        <TvDialogButton
          label="Cancelar"
          node={nodes.cancel}
          onSelect={() => onClose()}
          onKey={onKeys({ ...buttonKeys, left: () => nodes.save.focus() })}
        />
      </div>
    </FocusScope>
  )
}
