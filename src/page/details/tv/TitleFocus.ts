import { type StreamItem, streamItemKey } from '../../../core/catalog'
import { FocusNode, FocusNodePool, onKeys } from '../../ui/focus'
import { animateScrollTo, curves } from '../../ui/motion'

interface ShownRows {
  versions: readonly StreamItem[]
  similarCount: number
}

/** How the remote moves through a title's page: a row of buttons, one of versions, one of similar titles. */
export class TitleFocus {
  readonly back = new FocusNode('tv_details_back')
  readonly play = new FocusNode('tv_det_btn_play')
  readonly goOn = new FocusNode('tv_det_btn_cont')
  readonly trailer = new FocusNode('tv_det_btn_trailer')
  readonly favorite = new FocusNode('tv_det_btn_fav')
  readonly similar = new FocusNodePool('tv_det_sim')
  /** The element that scrolls if the rows don't all fit. */
  page: HTMLElement | null = null
  readonly #versions = new Map<string, FocusNode>()
  readonly #shown: () => ShownRows

  constructor(shown: () => ShownRows) {
    this.#shown = shown
  }

  /**
   * The focus node of a version. It belongs to the item, not to the position, so that the focus stays on the same
   * version when more arrive.
   */
  nodeOf(version: StreamItem): FocusNode {
    const key = streamItemKey(version)
    const node = this.#versions.get(key) ?? new FocusNode('')
    this.#versions.set(key, node)
    return node
  }

  onKey = onKeys(
    {
      left: () => this.#moveAlong(-1),
      right: () => this.#moveAlong(1),
      up: () => this.#moveAcross(-1),
      down: () => this.#moveAcross(1),
    },
    { repeats: true },
  )

  get #rows(): FocusNode[][] {
    const { versions, similarCount } = this.#shown()
    return [
      [this.play, this.goOn, this.trailer, this.favorite].filter(({ canFocus }) => canFocus),
      versions.map(version => this.nodeOf(version)),
      Array.from({ length: similarCount }, (_, index) => this.similar.nodeAt(index)),
    ]
  }

  #place(rows: FocusNode[][]) {
    const row = rows.findIndex(nodes => nodes.some(({ hasFocus }) => hasFocus))
    return { row, index: rows[row]?.findIndex(({ hasFocus }) => hasFocus) ?? 0 }
  }

  /**
   * Moves left or right within a row. The row of buttons wraps around, because its last one, the favourite button, is
   * below the poster, to the left of the others.
   */
  #moveAlong(step: 1 | -1) {
    const rows = this.#rows
    const { row, index } = this.#place(rows)
    const nodes = rows[row]
    if (!nodes) return this.#focus(this.play)
    const next = row === 0 ? nodes.at((index + step) % nodes.length) : nodes[index + step]
    if (next) this.#focus(next)
  }

  /**
   * Moves up or down, skipping empty rows. Down goes to the first element of the next row. Up goes to the element at
   * the same position, or to the last element of a shorter row. If Up skips an empty row, it goes to the first element.
   * Neither key goes to the favourite button.
   */
  #moveAcross(step: 1 | -1) {
    const rows = this.#rows
    const { row, index } = this.#place(rows)
    if (row < 0) return this.#focus(this.play)
    let next = row + step
    while (rows[next]?.length === 0) next += step
    const nodes = rows[next]?.filter(node => node !== this.favorite)
    if (!nodes) return
    const isNeighbour = next === row - 1
    this.#focus(nodes[isNeighbour ? Math.min(index, nodes.length - 1) : 0]!)
  }

  #focus(node: FocusNode) {
    node.focus()
    const { element } = node
    const row = element?.parentElement
    if (!element || !row) return
    const isLastRow = node.label.startsWith(this.similar.prefix)
    if (this.page) animateScrollTo(this.page, { top: isLastRow ? this.page.scrollHeight : 0 })
    const middle = element.offsetLeft - (row.clientWidth - element.offsetWidth) / 2
    animateScrollTo(row, { left: middle }, { ms: 200, curve: curves.easeInOut })
  }
}
