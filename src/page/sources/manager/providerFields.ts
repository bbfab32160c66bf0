import type { IptvProvider } from '../../../core/catalog'

/** What a user enters for a list. The kind determines which of the last four are used. */
export interface ProviderFields {
  name: string
  isM3u: boolean
  m3uUrl: string
  server: string
  user: string
  password: string
}

export const emptyFields: ProviderFields = {
  name: '',
  isM3u: true,
  m3uUrl: '',
  server: '',
  user: '',
  password: '',
}

export function fieldsOf(provider: IptvProvider): ProviderFields {
  return {
    name: provider.name,
    isM3u: provider.isM3u,
    m3uUrl: provider.m3uUrl ?? '',
    server: provider.xtreamBaseUrl ?? '',
    user: provider.xtreamUser ?? '',
    password: provider.xtreamPassword ?? '',
  }
}

/**
 * Whether there is enough to store; a list without a name is named after its server. Passwords may contain spaces, so
 * they are checked and stored exactly as typed.
 */
export function isSourceComplete({ isM3u, m3uUrl, server, user, password }: ProviderFields): boolean {
  if (isM3u) return m3uUrl.trim() !== ''
  return server.trim() !== '' && user.trim() !== '' && password !== ''
}

/** What to store for a list. The fields that its kind doesn't use are null. */
export function storedFields({ name, isM3u, m3uUrl, server, user, password }: ProviderFields) {
  return {
    name: name.trim(),
    isM3u,
    m3uUrl: isM3u ? m3uUrl.trim() : null,
    xtreamBaseUrl: isM3u ? null : server.trim(),
    xtreamUser: isM3u ? null : user.trim(),
    xtreamPassword: isM3u ? null : password,
  } satisfies Partial<IptvProvider>
}
