export function log(text: string) {
  console.debug(`[AuthService] ${text}`)
}
