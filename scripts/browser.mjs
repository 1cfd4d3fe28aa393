import { execFileSync, spawn } from 'node:child_process'
import { once } from 'node:events'

const answer = (command) => execFileSync('sh', ['-c', `${command} 2>/dev/null || true`], { encoding: 'utf8' }).trim()

export const findBrowser = () => answer('command -v chromium-headless-shell || command -v chromium')

/** Debian's own Chromium, and a font that knows Chinese, unless both are there. Other things can go on meanwhile. */
export async function installBrowser() {
  const missing = [
    !findBrowser() && 'chromium-headless-shell',
    !answer('fc-list :lang=zh | head -1') && 'fonts-noto-cjk',
  ].filter(Boolean)
  if (missing.length === 0) return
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
