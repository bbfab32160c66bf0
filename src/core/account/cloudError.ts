/**
 * A refusal by the account or cloud service. Errors lose their class on the way to the page, so their fields identify
 * them.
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

/** Whether the sign-in was refused; `authErrorMessage` has a message for the error's `code`. */
export function isAuthError(error: unknown): error is CloudError {
  return isCloudError(error) && error.service === 'auth'
}

export function isCloudError(error: unknown): error is CloudError {
  return error instanceof Error && 'service' in error && 'code' in error
}
