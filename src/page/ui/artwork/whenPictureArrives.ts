const retriesAfterMs = [3000, 12_000, 60_000]

/**
 * Requests a failed picture again a few times, and calls `onArrival` when the browser has loaded it. The picture may
 * still be on its way to the device, or its server may be down for a moment. The returned function cancels the retries.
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
