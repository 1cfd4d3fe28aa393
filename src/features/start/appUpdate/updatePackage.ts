import { md5 } from '@noble/hashes/legacy.js'
import { bytesToHex } from '@noble/hashes/utils.js'
import { isWebAddress } from '@/shared/webPage'
import type { UpdateInfo } from './versionCheck'

/** A connection that is silent for so long brings nothing more. */
const SILENCE_MS = 30_000

const fileNameOf = (version: string) => {
  const plain = version.replace(/[^\w.+-]|_/g, '')
  return `app_update${plain && `-${plain}`}.apk`
}

/** Negative when the answer doesn't say how long it is, or only how long it is while packed. */
function readTotal({ headers }: Response): number {
  return headers.has('content-encoding') ? -1 : Number(headers.get('content-length') ?? -1)
}

/** Why a package can't even be asked for, in words for the user. */
export function findPackageFault({ apkUrl, apkMd5 }: Pick<UpdateInfo, 'apkUrl' | 'apkMd5'>): string | undefined {
  if (!isWebAddress(apkUrl)) return '安装包的下载地址无效，请稍后重试'
  // what nobody can check is not installed by the app
  return apkMd5.trim() ? undefined : '安装包缺少校验信息，请改用浏览器下载安装'
}

/**
 * Fetches a package and checks that it is the one that the service published; none when it isn't, when it can't be had
 * or when `signal` ends it. Not by the app's own client: its tokens and signatures are none of a file host's business.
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
