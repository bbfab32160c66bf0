export interface SheetProps {
  /** Address of the page where users create a key. */
  keyPage: string
  /** Whether a key can be sent from one device to another. */
  canHandOver: boolean
  close: () => void
}
