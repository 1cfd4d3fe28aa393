import { createHash } from 'node:crypto'
import type { Service } from '../../server'

/** Large enough to see the progress of the download. */
const bytes = new Uint8Array(3_000_000).map((_, place) => place * 31)
const apk = new Blob([bytes], { type: 'application/vnd.android.package-archive' })
const digest = createHash('md5').update(bytes).digest('hex')
const PATH = '/media/releases/lanting-1.1.0.apk'

/**
 * On a phone, searching for updates always finds one, but only the second sample account is told about it at the start.
 * In a browser, there is an update when the app was built again.
 */
export default function addAppUpdate({ post, state }: Service) {
  state.uploads.set(PATH, apk)
  post('/user/getVersion', ({ user }) => {
    return {
      has_update: user.phone === '13800000002',
      new_version: '1.1.0',
      apk_url: PATH,
      desc: '· 聊天里可以长按消息，只引用其中一句\n· 故事的进度会在两台手机之间同步\n· 修复了夜里看不清日期的问题',
      has_must: false,
      apk_md5: digest,
    }
  })
}
