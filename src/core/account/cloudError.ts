/**
 * An error from the account or cloud service. Errors lose their class when they are sent to the page, so `isCloudError`
 * checks their fields instead.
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

/**
 * Whether the error comes from the account service, as when a sign-in is refused. `authErrorMessage` returns its
 * message for the user.
 */
export function isAuthError(error: unknown): error is CloudError {
  return isCloudError(error) && error.service === 'auth'
}

export function isCloudError(error: unknown): error is CloudError {
  return error instanceof Error && 'service' in error && 'code' in error
}
