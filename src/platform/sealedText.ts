import { encodeBase64 } from './base64'
import { hasDeviceKey, seal, unseal } from './deviceKey'

export interface Sealer {
  seal(text: string): Promise<string>
  /** Fails when the browser has lost the key. */
  unseal(sealed: string): Promise<string>
}

const IV_LENGTH = 12

/** Encrypts texts for storage that isn't protected. Undefined where the browser has no keys. */
export const deviceSealer: Sealer | undefined = hasDeviceKey()
  ? {
      async seal(text) {
        const { iv, data } = await seal(new TextEncoder().encode(text))
        return encodeBase64(iv) + encodeBase64(new Uint8Array(data))
      },
      async unseal(sealed) {
        const bytes = Uint8Array.from(atob(sealed), (letter) => letter.charCodeAt(0))
        const [iv, data] = [bytes.slice(0, IV_LENGTH), bytes.slice(IV_LENGTH).buffer]
        return new TextDecoder().decode(await unseal({ iv, data }))
      },
    }
  : undefined
