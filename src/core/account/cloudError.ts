/**
 * What the account or the cloud refused, and why. Errors lose their class on the way to the page, so they are told
 * apart by their fields.
 */
export class CloudError extends Error {
  override name = 'CloudError'

  constructor(
    readonly service: 'auth' | 'documents' | 'functions',
    readonly code: string,
    message = '',
  ) {
    super(message)
  }
}

/** A refusal by the sign-in, whose `code` has a text of its own in `authErrorMessage`. */
export function isAuthError(error: unknown): error is CloudError {
  return isCloudError(error) && error.service === 'auth'
}

export function isCloudError(error: unknown): error is CloudError {
  return error instanceof Error && 'service' in error && 'code' in error
}
