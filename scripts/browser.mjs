import { execFileSync } from 'node:child_process'

const answer = (command) => execFileSync('sh', ['-c', `${command} 2>/dev/null || true`], { encoding: 'utf8' }).trim()

export const findBrowser = () => answer('command -v chromium-headless-shell || command -v chromium')

/** Debian's own Chromium, and a font that knows Chinese, unless both are there. */
export function installBrowser() {
  const missing = [
    !findBrowser() && 'chromium-headless-shell',
    !answer('fc-list :lang=zh | head -1') && 'fonts-noto-cjk',
  ].filter(Boolean)
  if (missing.length === 0) return
  console.info(`installing ${missing.join(', ')} …`)
  const asRoot = process.getuid?.() === 0 ? '' : 'sudo '
  for (const command of ['update', `install -y --no-install-recommends ${missing.join(' ')}`])
    execFileSync('sh', ['-c', `${asRoot}apt-get -qq ${command}`], {
      stdio: ['ignore', 'ignore', 'inherit'],
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    })
}
