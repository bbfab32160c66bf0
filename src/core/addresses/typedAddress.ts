/** An address as people read and type it: "tv.example/tv". */
export const typedAddress = (address: string): string => address.replace(/^https?:\/\//, '')

/** And back again, for what was typed without "http://". */
export function fullAddress(typed: string): string {
  const address = typed.trim()
  return !address || /^[a-z][\w+.-]*:\/\//i.test(address) ? address : `http://${address}`
}
