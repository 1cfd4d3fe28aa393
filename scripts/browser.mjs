import { execFileSync, spawn } from 'node:child_process'
import { once } from 'node:events'

const quiet = { encoding: 'utf8', stdio: ['ignore', 'pipe', 'ignore'] }
const answer = (command) => execFileSync('sh', ['-c', `${command} || true`], quiet).trim()

export const findBrowser = () => answer('command -v chromium-headless-shell || command -v chromium')

/**
 * Installs Debian's Chromium and a Chinese font if they are missing. It doesn't block, so other work can go on. On other
 * systems it does nothing.
 */
export async function installBrowser() {
  const missing = [
    !findBrowser() && 'chromium-headless-shell',
    !answer('fc-list :lang=zh | head -1') && 'fonts-noto-cjk',
  ].filter(Boolean)
  if (missing.length === 0 || !answer('command -v apt-get')) return
  console.info(`installing ${missing.join(', ')} …`)
  const apt = `${process.getuid?.() === 0 ? '' : 'sudo '}apt-get -qq`
  const commands = `${apt} update && ${apt} install -y --no-install-recommends ${missing.join(' ')}`
  const [status] = await once(
    spawn('sh', ['-c', commands], {
      stdio: ['ignore', 'ignore', 'inherit'],
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    }),
    'exit',
  )
  if (status !== 0) throw new Error(`${missing.join(', ')} could not be installed`)
}
