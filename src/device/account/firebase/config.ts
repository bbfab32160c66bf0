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
    throw new Error(
      `--cloud firebase:FILE names the file of a project, but ${file} can’t be read: ${error.code}`,
    )
  })
  let config: Partial<FirebaseConfig> | null = null
  try {
    config = JSON.parse(text)
  } catch {
    // Told below.
  }
  if (typeof config?.projectId !== 'string' || typeof config.apiKey !== 'string') {
    throw new Error(`${file} is no configuration of a project: it needs "projectId" and "apiKey" as JSON.`)
  }
  return config as FirebaseConfig
}
