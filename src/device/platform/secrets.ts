import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { join } from 'node:path'
import { RpcTarget } from 'capnweb'
import { readIfThere, replaceFile, StateFile, setAside } from './files'

/** Small secrets by name. Threads receive this object as an argument; a page never does. */
export interface Secrets {
  keys(): Promise<string[]>
  read(key: string): Promise<string | undefined>
  write(key: string, value: string): Promise<void>
  remove(key: string): Promise<void>
}

const keyBytes = 32
const nonceBytes = 12
const tagBytes = 16

/** All secrets in one encrypted file with its key next to it, both readable only by the user. */
export class SecretStore extends RpcTarget implements Secrets {
  #folder: string
  #opened?: Promise<OpenSecrets>

  constructor(folder: string) {
    super()
    this.#folder = folder
  }

  async keys() {
    const { values } = await this.#open()
    return [...values.keys()]
  }

  async read(key: string) {
    const { values } = await this.#open()
    return values.get(key)
  }

  async write(key: string, value: string) {
    const { values, file } = await this.#open()
    if (values.get(key) === value) return file.flush()
    values.set(key, value)
    return file.save()
  }

  async remove(key: string) {
    const { values, file } = await this.#open()
    return values.delete(key) ? file.save() : file.flush()
  }

  #open() {
    this.#opened ??= openSecrets(this.#folder).catch(error => {
      this.#opened = undefined
      throw error
    })
    return this.#opened
  }
}

interface OpenSecrets {
  values: Map<string, string>
  file: StateFile
}

async function openSecrets(folder: string): Promise<OpenSecrets> {
  const path = join(folder, 'secrets.bin')
  const keyPath = join(folder, 'secrets.key')
  const [sealed, storedKey] = await Promise.all([readIfThere(path), readIfThere(keyPath)])

  const usableKey = storedKey?.length === keyBytes ? storedKey : undefined
  if (storedKey && !usableKey) await setAside(keyPath)
  const known = sealed && usableKey && unseal(sealed, usableKey)
  if (sealed && !known) await setAside(path)

  const key = usableKey ?? randomBytes(keyBytes)
  if (!usableKey) await replaceFile(keyPath, key)
  const values = known ?? new Map<string, string>()
  return { values, file: new StateFile(path, () => seal(values, key)) }
}

function seal(values: Map<string, string>, key: Uint8Array): Uint8Array {
  const nonce = randomBytes(nonceBytes)
  const cipher = createCipheriv('aes-256-gcm', key, nonce)
  const text = JSON.stringify([...values])
  return Buffer.concat([nonce, cipher.update(text, 'utf8'), cipher.final(), cipher.getAuthTag()])
}

function unseal(sealed: Buffer, key: Uint8Array): Map<string, string> | undefined {
  try {
    const decipher = createDecipheriv('aes-256-gcm', key, sealed.subarray(0, nonceBytes))
    decipher.setAuthTag(sealed.subarray(-tagBytes))
    const text = Buffer.concat([decipher.update(sealed.subarray(nonceBytes, -tagBytes)), decipher.final()])
    return new Map(JSON.parse(text.toString('utf8')) as [string, string][])
  } catch {
    return undefined
  }
}
