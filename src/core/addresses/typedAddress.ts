/** An address as people read and type it: "tv.example/tv". */
export const typedAddress = (address: string): string => address.replace(/^https?:\/\//, '')

/** The reverse: adds "http://" if it wasn't typed. */
export function fullAddress(typed: string): string {
  const address = typed.trim()
  return !address || /^[a-z][\w+.-]*:\/\//i.test(address) ? address : `http://${address}`
}
