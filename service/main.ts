import { startService } from './server'

const service = await startService({
  port: Number(process.env.PORT ?? 4173),
  host: process.env.HOST,
  onWrong: ({ method, path, wrong }) => console.warn(`✗ ${method} ${path}: ${wrong}`),
})
console.info(`澜汀: ${service.url}`)
