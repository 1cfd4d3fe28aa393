/*
 * Takes its configuration from environment variables and starts one of two services, either one
 * that forwards to `API_BASE_URL` or a local one whose keys come from a secret in a file. Both get
 * the same port, host names, pages and app ids. The running service is returned, so the caller has
 * to stop it.
 */
import { createHmac, randomBytes } from 'node:crypto'
import { readFileSync, writeFileSync } from 'node:fs'
import { forwardService } from './http/forward'
import type { Pages } from './http/pages'
import { startService } from './server'

/** Stored in the project's folder, so that open pages and sessions survive a restart. */
function readSecret(file = 'stand-in.local'): Buffer {
  try {
    return Buffer.from(readFileSync(file, 'utf8'), 'hex')
  } catch {
    // Reached when the file can't be read, as on the first start. The 32 bytes are stored as 64
    // hex digits, readable only by the file's owner.
    const secret = randomBytes(32)
    writeFileSync(file, secret.toString('hex'), { mode: 0o600 })
    return secret
  }
}

/** Serves the app with the stand-in or, if `API_BASE_URL` is set, in front of a real service. */
export async function serveApp(pages?: Pages): Promise<{ url: string; stop: () => Promise<void> }> {
  const { PORT = '4173', HOST, HOST_NAMES, API_BASE_URL, SIGNING_KEY, SIGNING_KEY_ID, MEDIA_HOSTS } = process.env
  const { QQ_APP_ID, QQ_UNIVERSAL_LINK, WECHAT_APP_ID, OPERATOR_ADDRESS, SUPPORT_MAIL } = process.env
  const { ICON_FONT_URL, VIDEO_DOMAINS } = process.env
  const appIds = {
    qqAppId: QQ_APP_ID,
    qqUniversalLink: QQ_UNIVERSAL_LINK,
    wechatAppId: WECHAT_APP_ID,
    iconFontUrl: ICON_FONT_URL,
    operatorAddress: OPERATOR_ADDRESS,
    supportMail: SUPPORT_MAIL,
    videoDomains: VIDEO_DOMAINS?.split(','),
  }
  // Host names are split at commas without trimming, so the list must be written without spaces.
  // Unset, it stays undefined.
  const place = { port: Number(PORT), host: HOST, hostNames: HOST_NAMES?.toLowerCase().split(','), pages, appIds }
  // The local service's signing key is derived from this secret, so it stays the same as long as
  // the file does.
  const secret = readSecret()
  const service = API_BASE_URL
    ? await forwardService({
        ...place,
        to: API_BASE_URL,
        signingKey: SIGNING_KEY,
        signingKeyId: SIGNING_KEY_ID,
        mediaHosts: MEDIA_HOSTS?.split(','),
      })
    : await startService({
        ...place,
        secret,
        signingKey: createHmac('sha256', secret).update('signing').digest(),
        onWrong: ({ method, path, wrong }) => console.warn(`✗ ${method} ${path}: ${wrong}`),
      })
  console.info(`\n澜汀 → ${service.url}${API_BASE_URL ? `  (${new URL(API_BASE_URL).host})` : ''}\n`)
  return service
}
