import { fieldText } from '../json'

/** "mkv", even if the provider writes ".mkv"; `usual` if it writes nothing. */
export const fileEnding = (field: unknown, usual: string): string =>
  fieldText(field).replace(/[\s.]/g, '') || usual
