/** What happened on the page, for the test to read. */
const happened: string[] = []

export const log = (event: string) => void happened.push(event)

Object.assign(window, { takeLog: () => happened.splice(0) })
