import { readFile } from 'node:fs/promises'

/** A project's configuration file, as the service provides it. `region` and `emulators` can be added by hand. */
export interface FirebaseConfig {
  projectId: string
  apiKey: string
  /** Where the functions run; "us-central1" by default. */
  region?: string
  /** Addresses such as "127.0.0.1:9099", for trying out a project on one machine. */
  emulators?: { auth: string; firestore: string; functions: string; hosting?: string }
}

/** Reads the configuration file. Fails with a message for the user at the terminal. */
export async function readFirebaseConfig(file: string): Promise<FirebaseConfig> {
  const text = await readFile(file, 'utf8').catch(error => {
    throw new Error(`The Firebase project file ${file} (--cloud firebase:FILE) can’t be read: ${error.code}`)
  })
  let config: Partial<FirebaseConfig> | null = null
  try {
    config = JSON.parse(text)
  } catch {
    // Reported below.
  }
  if (typeof config?.projectId !== 'string' || typeof config.apiKey !== 'string') {
    throw new Error(
      `${file} is not a Firebase project configuration: it must be JSON with "projectId" and "apiKey".`,
    )
  }
  return config as FirebaseConfig
}
