import { encodeBase64 } from './base64'
import { hasHost, nativeChannel } from './host'
import { WordedError } from './wordedError'

const channel = nativeChannel('com.tidewell/pictures')

const packFile = async (file: File) => ({
  fileName: file.name,
  mimeType: file.type,
  base64: encodeBase64(new Uint8Array(await file.arrayBuffer())),
})

/** Opens the phone's sharing sheet and waits until it closes, whatever the user does there. */
export async function sharePicture(file: File, text: string): Promise<void> {
  if (hasHost()) {
    await channel.invoke('share', { ...(await packFile(file)), text })
    return
  }
  const content = { files: [file], text }
  if (!navigator.canShare?.(content)) throw new WordedError('当前浏览器不支持分享图片')
  try {
    await navigator.share(content)
  } catch (error) {
    if (!(error instanceof DOMException && error.name === 'AbortError')) throw error
  }
}

/** Saves a picture in an album of the phone's gallery. Browsers download it. */
export async function savePicture(file: File, album: string): Promise<void> {
  if (hasHost()) {
    const isAllowed =
      (await channel.invoke<boolean>('hasAlbumAccess')) || (await channel.invoke<boolean>('requestAlbumAccess'))
    if (!isAllowed) throw new WordedError('没有相册写入权限')
    await channel.invoke('putImageInAlbum', { ...(await packFile(file)), album })
    return
  }
  downloadFile(file)
}

export function downloadFile(file: File) {
  const address = URL.createObjectURL(file)
  const link = document.createElement('a')
  link.href = address
  link.download = file.name
  link.click()
  // the browser reads the file after the click
  setTimeout(() => URL.revokeObjectURL(address), 60_000)
}
