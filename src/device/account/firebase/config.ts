import { readFile } from 'node:fs/promises'

/** The file that the service gives to each of its projects. */
export interface FirebaseConfig {
  projectId: string
  apiKey: string
  /** Where the functions run; "us-central1" without it. */
  region?: string
  /** Addresses as "127.0.0.1:9099", to try a project on one machine. */
  emulators?: { auth: string; firestore: string; functions: string; hosting?: string }
}

/** Fails with a sentence for whoever starts the player. */
export async function readFirebaseConfig(file: string): Promise<FirebaseConfig> {
  const text = await readFile(file, 'utf8').catch(error => {
    throw new Error(`The Firebase project file ${file} (--cloud firebase:FILE) can’t be read: ${error.code}`)
  })
  let config: Partial<FirebaseConfig> | null = null
  try {
    config = JSON.parse(text)
  } catch {
    // Told below.
  }
  if (typeof config?.projectId !== 'string' || typeof config.apiKey !== 'string') {
    throw new Error(
      `${file} is not a Firebase project configuration: it must be JSON with "projectId" and "apiKey".`,
    )
  }
  return config as FirebaseConfig
}
