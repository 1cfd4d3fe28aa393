import { encodeBase64 } from './base64'
import { hasHost, nativeChannel } from './host'
import { downloadFile } from './share'

const channel = nativeChannel('com.tidewell/file_save')

const packFile = async (file: File) => ({
  fileName: file.name,
  mimeType: 'text/plain',
  base64: encodeBase64(new Uint8Array(await file.arrayBuffer())),
})

const nameOf = (error: unknown) => (error instanceof DOMException ? error.name : '')

/**
 * Hands a text file to any other app, through the phone's own sheet. Where a browser has none, it downloads the file: then
 * the answer is "saved", and somebody should say so.
 */
export async function shareTextFile(file: File, text: string): Promise<'shared' | 'saved'> {
  if (hasHost()) {
    await channel.invoke('shareTextFile', { ...(await packFile(file)), text })
    return 'shared'
  }
  const content = { files: [file], text }
  try {
    if (navigator.canShare?.(content)) {
      await navigator.share(content)
      return 'shared'
    }
  } catch (error) {
    if (nameOf(error) === 'AbortError') return 'shared'
    // A browser shares only for a while after the tap, and the file may have taken longer.
    if (nameOf(error) !== 'NotAllowedError') throw error
  }
  downloadFile(file)
  return 'saved'
}

/** Lets the user choose where a text file is kept. False when they changed their mind. */
export async function saveTextFile(file: File): Promise<boolean> {
  if (hasHost()) return (await channel.invoke('saveTextFile', await packFile(file))) === true
  downloadFile(file)
  return true
}
