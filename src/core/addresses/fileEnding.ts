import { fieldText } from '../json'

/** The file extension in a provider's record, without its dot: "mkv" even for ".mkv". `usual` if the field is empty. */
export const fileEnding = (field: unknown, usual: string): string =>
  fieldText(field).replace(/[\s.]/g, '') || usual
