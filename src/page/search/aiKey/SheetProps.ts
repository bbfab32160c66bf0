export interface SheetProps {
  /** Where people make a key. */
  keyPage: string
  /** From one device to another. */
  canHandOver: boolean
  close: () => void
}
