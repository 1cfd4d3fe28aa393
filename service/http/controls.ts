import type { HttpBindings } from '@hono/node-server'
import { Hono, type HonoRequest } from 'hono'
import { asJsonObject, type JsonObject, readText } from '@/core/json'
import type { RunningService } from '../server'
import type { Fault } from './faults'
import { isFromThisMachine } from './gate'

const readJson = (req: HonoRequest): Promise<unknown> => req.json().catch(() => undefined)

const isWholeFrom = (least: number) => (value: unknown) => Number.isInteger(value) && Number(value) >= least
const isStatus = (value: unknown) => Number.isInteger(value) && Number(value) >= 200 && Number(value) <= 599

const isRefusal = (value: unknown) => {
  const refusal = asJsonObject(value)
  const { code, message = '', status = 200 } = refusal ?? {}
  return Number.isInteger(code) && typeof message === 'string' && isStatus(status)
}

const FIELDS: Readonly<Record<Exclude<keyof Fault, 'until'>, (value: unknown) => boolean>> = {
  path: (value) => typeof value === 'string' && /^[/*]/.test(value),
  method: (value) => typeof value === 'string' && /^[A-Z]+$/.test(value),
  times: isWholeFrom(1),
  delay: isWholeFrom(0),
  refuse: isRefusal,
  loseAnswer: (value) => typeof value === 'boolean',
  gatewayStatus: isStatus,
  arrivesAfter: isWholeFrom(0),
  cutAfter: isWholeFrom(0),
}

/** Finds mistakes in a fault that was typed by hand. Ignoring them would make it look like a bug of the app. */
function findMistake(fault: JsonObject | undefined): string | undefined {
  if (!fault) return 'send a JSON object'
  if (fault.path === undefined) return '"path" is missing'
  for (const [name, value] of Object.entries(fault)) {
    const isRight = Object.hasOwn(FIELDS, name) && FIELDS[name as keyof typeof FIELDS]
    if (!isRight) return `there is no "${name}"; there are ${Object.keys(FIELDS).join(', ')}`
    if (!isRight(value)) return `"${name}" can't be ${JSON.stringify(value)}`
  }
  return undefined
}

/** Lets people cause faults by hand. Tests call the same functions directly. See "Trouble on demand" in README.md. */
export function controlRoutes(service: Pick<RunningService, 'faults' | 'push' | 'dropSockets' | 'seen'>) {
  const controls = new Hono<{ Bindings: HttpBindings }>()
  controls.use(async ({ env, req, json }, next) => {
    if (!isFromThisMachine(env.incoming)) return json({ error: 'only for the machine that runs the service' }, 403)
    // pages of other sites can't send this content type without permission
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
    const fault = asJsonObject(await readJson(req))
    const error = findMistake(fault)
    if (error) return json({ error }, 400)
    service.faults.add(fault as unknown as Fault)
    return json(service.faults.list())
  })
  controls.delete('/faults', ({ json }) => {
    service.faults.clear()
    return json([])
  })
  controls.post('/push', async ({ req, json }) => {
    const { to, notice } = asJsonObject(await readJson(req)) ?? {}
    return json({ takers: service.push(readText(to, 'all'), notice) })
  })
  controls.post('/drop-sockets', ({ json }) => {
    service.dropSockets()
    return json({})
  })
  return controls
}
