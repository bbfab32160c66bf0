const named = process.env.no_proxy ?? process.env.NO_PROXY

/** Where the system's proxy isn't asked for: the player's parts talk to each other on this machine. */
export const withoutProxy =
  named === '*' ? named : [named, 'localhost', '127.0.0.1', '[::1]'].filter(Boolean).join(',')
