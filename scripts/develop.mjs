// Serves the app from its sources. Changed screens show at once, and a changed file of the service restarts the
// service.
import { createServer } from 'vite'

// changes are announced on a port of their own
const own = Number(process.env.PORT ?? 4173)
const port = own > 40_000 ? own - 20_000 : own + 20_000
const vite = await createServer({ appType: 'custom', server: { middlewareMode: true, hmr: { port } } })
const start = async () => {
  const { serveApp } = await vite.ssrLoadModule('/service/main.ts')
  const { sourcePages } = await vite.ssrLoadModule('/service/http/sourcePages.ts')
  return serveApp(sourcePages(vite))
}

let service = await start()
let restart = Promise.resolve()
vite.watcher.on('change', (file) => {
  if (!file.includes('/service/')) return
  restart = restart.then(async () => {
    await service.stop()
    service = await start()
  })
})
