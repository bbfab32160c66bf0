import { useEffect, useState } from 'react'

/** What the device answers to a question that is asked once; undefined until then, and when it fails. */
export function useAnswer<Answer>(ask: () => Promise<Answer>, onFailure?: Answer): Answer | undefined {
  const [answer, setAnswer] = useState<Answer>()
  // biome-ignore lint/correctness/useExhaustiveDependencies: the question stays the same
  useEffect(() => {
    ask().then(setAnswer, () => setAnswer(onFailure))
  }, [])
  return answer
}
