/*
 * Runs the build in `dist` as a child process and returns its address, a reader for the requests
 * it has recorded and a way to end it. With PORT 0 the system picks the port, so the address is
 * taken from the first line of output that contains one.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { createInterface } from 'node:readline'

interface SeenRequest {
  method: string
  path: string
  status: number
  wrong?: string
}

/** Starts the built server in its own process, like `npm start`. It finds mistakes that only exist in the build. */
export async function startBuiltServer() {
  const script = "import('./dist/service/main.js').then(({ serveApp }) => serveApp())"
  const server = spawn(process.execPath, ['--input-type=module', '--eval', script], {
    env: { ...process.env, PORT: '0' },
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  // Registered at once, because an exit that comes before `stop` would otherwise be missed and
  // `stop` would wait forever.
  const ended = once(server, 'exit')
  const findUrl = async () => {
    for await (const line of createInterface(server.stdout)) {
      const [url] = /http:\S+/.exec(line) ?? []
      if (url) return url
    }
    // Reached when the output closes without an address, as happens when the server fails at its
    // start.
    throw new Error('the built server has ended')
  }
  const url = await findUrl()
  return {
    url,
    readRequests: async (): Promise<SeenRequest[]> => (await (await fetch(`${url}/__stand-in`)).json()).requests,
    async stop() {
      server.kill()
      await ended
    },
  }
}
