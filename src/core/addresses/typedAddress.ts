/** An address as people read and type it: "tv.example/tv". */
export const typedAddress = (address: string): string => address.replace(/^https?:\/\//, '')
