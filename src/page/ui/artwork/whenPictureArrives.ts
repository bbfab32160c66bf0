const retriesAfterMs = [3000, 12_000, 60_000]

/**
 * A picture that failed may still be on its way to the device, or its server be away for a moment: asks for it again a
 * few times and tells when the browser has it. The returned function gives up.
 */
export function whenPictureArrives(address: string, onArrival: () => void): () => void {
  const image = new Image()
  let retries = 0
  let timer: ReturnType<typeof setTimeout> | undefined
  const retryLater = () => {
    const delayMs = retriesAfterMs[retries++]
    if (delayMs === undefined) return
    timer = setTimeout(() => {
      image.src = address
    }, delayMs)
  }
  image.onload = onArrival
  image.onerror = retryLater
  retryLater()
  return () => {
    clearTimeout(timer)
    image.onload = null
    image.onerror = null
    image.removeAttribute('src')
  }
}
