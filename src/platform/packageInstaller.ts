import { encodeBase64 } from './base64'
import { nativeChannel } from './host'

export interface InstallerAnswer {
  readonly kind: 'done' | 'error' | 'fileNotFound' | 'noAppToOpen' | 'permissionDenied'
  readonly message?: string
}

const channel = nativeChannel('com.tidewell/package_installer')
const PIECE_BYTES = 1 << 20

/** The phone's installer for app packages. There is none in a browser, where the app comes from the server. */
export const packageInstaller = {
  /** Whether the app may install packages; the phone may ask the user. */
  requestPermission: async (): Promise<boolean> => (await channel.invoke('requestPermission')) === true,

  /** Hands over a package, piece by piece, and opens it. */
  async open(file: File): Promise<InstallerAnswer> {
    const fileName = file.name
    for (let start = 0; start < file.size; start += PIECE_BYTES) {
      const piece = new Uint8Array(await file.slice(start, start + PIECE_BYTES).arrayBuffer())
      await channel.invoke('write', { fileName, start, base64: encodeBase64(piece) })
    }
    return channel.invoke<InstallerAnswer>('open', { fileName })
  },
}
