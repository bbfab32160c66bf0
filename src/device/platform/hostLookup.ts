import { type LookupAddress, type LookupOptions, lookup } from 'node:dns'
import { isIP, type LookupFunction } from 'node:net'
import { Turns } from '../../core/turns'

const keptMs = 60_000
const keptFailureMs = 5_000

/**
 * Name lookups share four threads with all file access of the process, and while offline each one blocks its thread for
 * seconds. So only two run in parallel, and one answer serves all requests for the same host.
 */
const turns = new Turns(2)
const answers = new Map<string, Promise<LookupAddress[]>>()

export const lookupHost: LookupFunction = (host, options, callback) => {
  addressesOf(host, options).then(
    addresses => {
      if (options.all) callback(null, addresses)
      else callback(null, addresses[0]!.address, addresses[0]!.family)
    },
    error => callback(error, ''),
  )
}

function addressesOf(host: string, { family, hints }: LookupOptions): Promise<LookupAddress[]> {
  if (isIP(host)) return Promise.resolve([{ address: host, family: isIP(host) }])
  const question = `${host} ${family} ${hints}`
  let answer = answers.get(question)
  if (!answer) {
    const forgetAfter = (ms: number) => setTimeout(() => answers.delete(question), ms).unref()
    answer = turns.run(() => ask(host, { family, hints, all: true }))
    answers.set(question, answer)
    answer.then(
      () => forgetAfter(keptMs),
      () => forgetAfter(keptFailureMs),
    )
  }
  return answer
}

function ask(host: string, options: LookupOptions & { all: true }): Promise<LookupAddress[]> {
  return new Promise((resolve, reject) => {
    lookup(host, options, (error, addresses) => (error ? reject(error) : resolve(addresses)))
  })
}
