/** One line of `npm run bench`. A file `bench/SUBJECT.bench.ts` exports `measurements`. */
export interface Measurement {
  name: string
  measure(): Promise<{
    ms: number
    /** Time of a minimal implementation of the same task, to calculate the ratio. */
    floorMs?: number
    note?: string
  }>
}

export async function timed(work: () => unknown): Promise<number> {
  const start = performance.now()
  await work()
  return performance.now() - start
}
