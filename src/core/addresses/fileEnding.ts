import { fieldText } from '../json'

/** "mkv", also where a provider writes ".mkv"; the usual one where it writes nothing. */
export const fileEnding = (field: unknown, usual: string): string =>
  fieldText(field).replace(/[\s.]/g, '') || usual
