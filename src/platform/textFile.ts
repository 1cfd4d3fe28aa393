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
 * Gives a text file to another app through the phone's sharing sheet. Browsers without one download the file: then the
 * result is "saved", and the caller should say so.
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
    // sharing is only allowed shortly after a tap, and preparing the file may have taken longer
    if (nameOf(error) !== 'NotAllowedError') throw error
  }
  downloadFile(file)
  return 'saved'
}

/** Lets the user choose where to save a text file. False when they cancelled. */
export async function saveTextFile(file: File): Promise<boolean> {
  if (hasHost()) return (await channel.invoke('saveTextFile', await packFile(file))) === true
  downloadFile(file)
  return true
}
