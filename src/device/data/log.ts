export function log(text: string) {
  console.debug(`[LocalDatabase] ${text}`)
}
