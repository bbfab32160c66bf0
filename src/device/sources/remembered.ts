/** Caches the results of a function. Thousands of items share a group, whose name only has to be examined once. */
export function remembered<Result>(work: (text: string) => Result): (text: string) => Result {
  const results = new Map<string, Result>()
  return text => {
    let result = results.get(text)
    if (result === undefined) {
      result = work(text)
      results.set(text, result)
    }
    return result
  }
}
