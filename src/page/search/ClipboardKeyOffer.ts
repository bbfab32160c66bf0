/*
 * Looks at the clipboard when asked, and if the device reports a new Gemini key there, shows a
 * message whose action saves the key and turns on its use.
 */
import { log } from '../../core/log'
import { isGeminiKeyFormatError } from '../../core/search/geminiKey'
import type { DeviceApi } from '../../device/api'
import { replaceSnackBar } from '../ui/routes'
import { peekAtClipboard } from '../window/platform/clipboard'

/** Offers to save a Gemini key found on the clipboard. Remembers the last one, so that a screen offers it only once. */
export class ClipboardKeyOffer {
  readonly #device: Pick<DeviceApi, 'platform' | 'search'>
  #lastOffered = ''

  constructor(device: Pick<DeviceApi, 'platform' | 'search'>) {
    this.#device = device
  }

  async offer() {
    const text = (await peekAtClipboard(this.#device.platform)).trim()
    // The device is asked last, and only about text that differs from the last offer.
    if (!text || text === this.#lastOffered || !(await this.#device.search.isNewGeminiKey(text))) return
    // Set before the viewer answers, so an ignored offer isn't repeated either.
    this.#lastOffered = text
    replaceSnackBar('¿Usar la clave API de Gemini detectada en el portapapeles?', {
      icon: 'assistant',
      action: { label: 'Vincular', onSelect: () => void this.#link(text) },
    })
  }

  async #link(key: string) {
    const { search } = this.#device
    try {
      await search.saveUserGeminiKey(key)
      // Runs only after the key is saved; a failed save leaves the switch as it was.
      await search.setGeminiExpansionEnabled(true)
      replaceSnackBar('Clave API vinculada correctamente', { icon: 'success' })
    } catch (error) {
      // A badly formed key is the viewer's to correct, so its own message is shown and nothing is
      // logged.
      if (!isGeminiKeyFormatError(error)) log.error('[Explore] key:', error)
      replaceSnackBar(isGeminiKeyFormatError(error) ? error.message : 'No se pudo guardar la clave.', {
        error: true,
      })
    }
  }
}
