import { md5 } from '@noble/hashes/legacy.js'
import { bytesToHex } from '@noble/hashes/utils.js'
import { isWebAddress } from '@/shared/webPage'
import type { UpdateInfo } from './versionCheck'

/** A download without new data for this long is given up. */
const SILENCE_MS = 30_000

const fileNameOf = (version: string) => {
  const plain = version.replace(/[^\w.+-]|_/g, '')
  return `app_update${plain && `-${plain}`}.apk`
}

/** Returns -1 if the size is unknown. Of a compressed answer, `content-length` is only the compressed size. */
function readTotal({ headers }: Response): number {
  return headers.has('content-encoding') ? -1 : Number(headers.get('content-length') ?? -1)
}

/** Returns why a package can't be downloaded, as a text for the user. */
export function findPackageFault({ apkUrl, apkMd5 }: Pick<UpdateInfo, 'apkUrl' | 'apkMd5'>): string | undefined {
  if (!isWebAddress(apkUrl)) return '安装包的下载地址无效，请稍后重试'
  // the app never installs a package that it can't verify
  return apkMd5.trim() ? undefined : '安装包缺少校验信息，请改用浏览器下载安装'
}

/**
 * Downloads a package and verifies its checksum. Returns undefined if the download fails, doesn't match or is cancelled
 * by `signal`. Uses `fetch` instead of the API client, whose tokens must not be sent to a file host.
 */
export async function downloadUpdatePackage(
  { apkUrl, apkMd5, newVersion }: Pick<UpdateInfo, 'apkUrl' | 'apkMd5' | 'newVersion'>,
  signal: AbortSignal,
  onProgress: (received: number, total: number) => void,
): Promise<File | undefined> {
  const connection = new AbortController()
  const end = () => connection.abort()
  signal.addEventListener('abort', end)
  let silence = setTimeout(end, SILENCE_MS)
  try {
    const answer = await fetch(apkUrl, { signal: connection.signal, credentials: 'omit', cache: 'no-store' })
    if (!answer.ok || !answer.body) throw new Error(`HTTP ${answer.status}`)
    const total = readTotal(answer)
    const digest = md5.create()
    const parts: Uint8Array<ArrayBuffer>[] = []
    let received = 0
    for (const reader = answer.body.getReader(); ; ) {
      const { value, done } = await reader.read()
      clearTimeout(silence)
      if (done) break
      silence = setTimeout(end, SILENCE_MS)
      digest.update(value)
      parts.push(value)
      received += value.length
      onProgress(received, total)
    }
    if (received > 0 && bytesToHex(digest.digest()) === apkMd5.trim().toLowerCase())
      return new File(parts, fileNameOf(newVersion))
    console.debug('安装包校验不通过，已删除')
  } catch (error) {
    if (signal.aborted) console.debug('下载已取消')
    else console.debug('下载失败:', error)
  } finally {
    clearTimeout(silence)
    signal.removeEventListener('abort', end)
  }
  return undefined
}
