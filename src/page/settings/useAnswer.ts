import { useEffect, useState } from 'react'

/** The device's response to a request that is sent once. Undefined until then, `onFailure` if it fails. */
export function useAnswer<Answer>(ask: () => Promise<Answer>, onFailure?: Answer): Answer | undefined {
  const [answer, setAnswer] = useState<Answer>()
  // biome-ignore lint/correctness/useExhaustiveDependencies: the question stays the same
  useEffect(() => {
    ask().then(setAnswer, () => setAnswer(onFailure))
  }, [])
  return answer
}
