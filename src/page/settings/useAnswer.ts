import { useEffect, useState } from 'react'

/** Sends a request once and returns its response: undefined until that arrives, `onFailure` if the request fails. */
export function useAnswer<Answer>(ask: () => Promise<Answer>, onFailure?: Answer): Answer | undefined {
  const [answer, setAnswer] = useState<Answer>()
  // biome-ignore lint/correctness/useExhaustiveDependencies: the question stays the same
  useEffect(() => {
    ask().then(setAnswer, () => setAnswer(onFailure))
  }, [])
  return answer
}
