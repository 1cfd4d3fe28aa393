// The app from its sources: a changed screen shows at once, a changed file of the service starts that anew.
import { createServer } from 'vite'

// news of changes travels on a port of its own, beside the app's
const port = 20_000 + Number(process.env.PORT ?? 4173)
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
