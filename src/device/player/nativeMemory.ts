import koffi from 'koffi'
import { textOfBytes } from '../platform/textOfBytes'

/** An address in native memory. */
export type Pointer = bigint

/** Allocates memory that doesn't move until it is freed, so that other threads can write to it. */
export function allocate(bytes: number): Pointer {
  return koffi.alloc('uint8', bytes)
}

export function free(memory: Pointer) {
  koffi.free(memory)
}

/** The bytes themselves, not a copy: valid until the memory is freed. */
export function bytesAt(memory: Pointer, length: number): Buffer {
  return Buffer.from(koffi.view(memory, length))
}

export function nativeText(text: string): Pointer {
  const bytes = Buffer.from(`${text}\0`)
  const memory = allocate(bytes.length)
  bytesAt(memory, bytes.length).set(bytes)
  return memory
}

export function nativeNumber(value: number): Pointer {
  const memory = allocate(4)
  koffi.encode(memory, 'int', value)
  return memory
}

/** Reads a null-terminated string from native memory, in UTF-8 or an older encoding. */
export function textAt(address: Pointer): string {
  return textOfBytes(bytesAt(address, Number(libc().strlen(address))))
}

/** Loads the first of these libraries that is installed. */
export function loadLibrary(purpose: string, ...names: string[]) {
  for (const name of names) {
    try {
      return koffi.load(name)
    } catch {
      // The next name may be the one this system uses.
    }
  }
  throw new Error(`${purpose} is not installed (${names[0]})`)
}

/** Creates a value on first use and keeps it; retries after a failure. */
export function lazily<T>(make: () => T): () => T {
  let made: { value: T } | undefined
  return () => {
    made ??= { value: make() }
    return made.value
  }
}

const timespec = koffi.struct({ seconds: 'long', nanoseconds: 'long' })

const libc = lazily(() => {
  const library = koffi.load('libc.so.6')
  return {
    sem_init: library.func('int sem_init(void *semaphore, int shared, uint value)'),
    sem_post: library.func('int sem_post(void *semaphore)'),
    sem_timedwait: library.func('sem_timedwait', 'int', ['void *', koffi.pointer(timespec)]),
    sem_destroy: library.func('int sem_destroy(void *semaphore)'),
    strlen: library.func('size_t strlen(void *text)'),
    ringFunction: library.symbol('sem_post') as Pointer,
  }
})

/**
 * A bell that native code can ring from any thread, by calling `function` with `argument`. This runs no JavaScript, so
 * the native thread never waits for ours.
 */
export class Bell {
  #c = libc()
  readonly argument = allocate(64)
  readonly function = this.#c.ringFunction

  constructor() {
    this.#c.sem_init(this.argument, 0, 0)
  }

  ring() {
    this.#c.sem_post(this.argument)
  }

  /**
   * Waits for a ring, for a second at most. The wait blocks a pool thread, and the process can't exit until it ends.
   */
  rung(): Promise<void> {
    const until = { seconds: Math.floor(Date.now() / 1000) + 1, nanoseconds: (Date.now() % 1000) * 1e6 }
    return new Promise((resolve, reject) =>
      this.#c.sem_timedwait.async(this.argument, until, (error: unknown) =>
        error ? reject(error) : resolve(),
      ),
    )
  }

  /** Call only when nothing rings the bell or waits for it any more. */
  dispose() {
    this.#c.sem_destroy(this.argument)
    free(this.argument)
  }
}

/**
 * Stops the sound library from printing a page of errors for each missing device. The engine itself reports what
 * matters.
 */
export const quietenSoundLibrary = lazily(() => {
  try {
    const alsa = koffi.load('libasound.so.2')
    // Any function that does nothing will do as the error handler.
    alsa.func('int snd_lib_error_set_handler(void *handler)')(koffi.load('libc.so.6').symbol('getpid'))
  } catch {
    // Without the library, there are no errors to silence.
  }
})
