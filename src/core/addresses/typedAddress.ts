/** Shortens an address to what people read and type: "tv.example/tv" for "https://tv.example/tv". */
export const typedAddress = (address: string): string => address.replace(/^https?:\/\//, '')

/** Adds "http://" to a typed address that has no scheme. */
export function fullAddress(typed: string): string {
  const address = typed.trim()
  return !address || /^[a-z][\w+.-]*:\/\//i.test(address) ? address : `http://${address}`
}
