import { CloudError, isCloudError } from '../../core/account/cloudError'
import { log } from '../../core/log'
import { answerOfModel, type ModelAccess } from '../../core/search/answerOfModel'
import { searchTermsOf, searchTermsQuestion, searchTermsTimeoutMs } from '../../core/search/generativeModel'
import type { CloudFunction } from './CloudFunction'

const longestPhrase = 500
const daily = { most: 50, withinMs: 24 * 60 * 60_000 }

/**
 * Expands a phrase into search terms, with the service's own key for the AI model. If this fails, players find related
 * words without a model.
 */
export const geminiProxy: CloudFunction = async (payload, { uid, noteAttempt }) => {
  const { phrase, mode } = (payload ?? {}) as { phrase?: unknown; mode?: unknown }
  if (typeof phrase !== 'string' || !phrase.trim() || phrase.length > longestPhrase || mode !== 'search') {
    throw new CloudError(
      'functions',
      'invalid-argument',
      `"phrase" must have at most ${longestPhrase} characters`,
    )
  }
  const { TELVANE_MODEL_KEY: key } = process.env
  if (!key) throw new CloudError('functions', 'failed-precondition', 'This service has no key for the model')
  try {
    await noteAttempt(`geminiProxy ${uid}`, daily)
  } catch (error) {
    if (!isCloudError(error)) throw error
    throw new CloudError('functions', 'resource-exhausted', 'The daily limit has been reached')
  }
  try {
    const terms = await termsFor(phrase, key)
    if (terms.length) return { terms }
  } catch (error) {
    log.warn(`[Cloud] geminiProxy: ${error}`)
  }
  throw new CloudError('functions', 'unavailable', 'The model returned no search terms')
}

async function termsFor(phrase: string, key: string): Promise<string[]> {
  const signal = AbortSignal.timeout(searchTermsTimeoutMs)
  const access: ModelAccess = {
    env: process.env,
    key,
    async send({ url, ...request }) {
      const answer = await fetch(url, { ...request, redirect: 'error', signal })
      return { status: answer.status, reply: await answer.json() }
    },
  }
  return searchTermsOf(await answerOfModel(access, searchTermsQuestion(phrase)))
}
