import { FocusNode, FocusNodePool } from '../../ui/focus'
import type { FormPlace, ListPlace } from './managerMoves'

type NamedPlace = Exclude<ListPlace, number> | FormPlace

/** The focus nodes of the playlist manager. Those of text fields have no label here, because they use the field's. */
export class ManagerNodes {
  readonly entries = new FocusNodePool('auth_provider')
  readonly places: Record<NamedPlace, FocusNode> = {
    receive: new FocusNode('auth_add_from_mobile'),
    manual: new FocusNode('auth_add_list'),
    toggle: new FocusNode('auth_playlists_toggle'),
    explore: new FocusNode('auth_list_explore'),
    back: new FocusNode('auth_form_back'),
    name: new FocusNode(''),
    m3u: new FocusNode('auth_segment_m3u'),
    xtream: new FocusNode('auth_segment_xtream'),
    url: new FocusNode(''),
    server: new FocusNode(''),
    user: new FocusNode(''),
    password: new FocusNode(''),
    accept: new FocusNode('auth_disclaimer_check'),
    commitment: new FocusNode('auth_form_disclaimer_link'),
    formExplore: new FocusNode('auth_form_explore'),
    save: new FocusNode('auth_form_save'),
  }

  nodeOf(place: ListPlace | FormPlace): FocusNode {
    return typeof place === 'number' ? this.entries.nodeAt(place) : this.places[place]
  }

  /** The place that has the focus; `entryCount` is the number of lists. */
  focusedPlace(entryCount: number): ListPlace | FormPlace | undefined {
    const named = Object.entries(this.places).find(([, node]) => node.hasFocus)
    if (named) return named[0] as NamedPlace
    const entry = Array.from({ length: entryCount }, (_, i) => i).find(i => this.entries.nodeAt(i).hasFocus)
    return entry
  }
}
