import { Hono } from 'hono'
import { asJsonObject, readText } from '@/core/json'
import type { Fault } from './faults'
import type { RunningService } from './server'

/** For people who want to see the app in trouble; tests call the same functions directly. README.md shows how. */
export function controlRoutes(service: Pick<RunningService, 'faults' | 'push' | 'dropSockets' | 'seen'>): Hono {
  const controls = new Hono()
  controls.use(async ({ req, json }, next) => {
    // a foreign page can send no such request without asking first
    const isOurs = req.method === 'GET' || req.header('content-type') === 'application/json'
    return isOurs ? next() : json({ error: 'send "content-type: application/json"' }, 415)
  })
  controls.get('/', ({ json }) =>
    json({
      faults: service.faults.list(),
      requests: service.seen.slice(-50).map(({ method, path, status, wrong }) => ({ method, path, status, wrong })),
    }),
  )
  controls.post('/faults', async ({ req, json }) => {
    const fault = asJsonObject(await req.json())
    if (!readText(fault?.path)) return json({ error: '"path" is missing' }, 400)
    service.faults.add(fault as unknown as Fault)
    return json(service.faults.list())
  })
  controls.delete('/faults', ({ json }) => {
    service.faults.clear()
    return json([])
  })
  controls.post('/push', async ({ req, json }) => {
    const { to, notice } = asJsonObject(await req.json()) ?? {}
    return json({ takers: service.push(readText(to, 'all'), notice) })
  })
  controls.post('/drop-sockets', ({ json }) => {
    service.dropSockets()
    return json({})
  })
  return controls
}
