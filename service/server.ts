/*
 * Assembles the HTTP service: it creates the state, tokens, signature check and faults, lets each
 * feature declare its routes, and then starts the server. An API request is logged, may meet a
 * fault, has its signature and sign-in checked, and reaches the handler of its route; the result
 * or the refusal is wrapped in an envelope. Pages, media and frames take shorter paths without a
 * signature. The order of the setup matters, because routes must be declared before they are
 * sorted and the server must run before sockets are attached.
 */
import { randomBytes } from 'node:crypto'
import type { IncomingMessage, Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { type HttpBindings, serve } from '@hono/node-server'
import { type Context, Hono } from 'hono'
import { asJsonObject } from '@/core/json'
import { envelope, pause, Refusal, refuse } from './http/answers'
import { controlRoutes } from './http/controls'
import { applyFault, cutAnswer, type Faults, faultList } from './http/faults'
import { readFields } from './http/fields'
import { framePage } from './http/frames'
import { gate, TooLarge } from './http/gate'
import { builtPages, type Pages } from './http/pages'
import { requestLog, type SeenRequest } from './http/requestLog'
import { type Call, type Route, type Routes, routeTable } from './http/routes'
import { signatureCheck } from './http/signature'
import { readSignedBody } from './http/signedBody'
import { openSockets } from './http/sockets'
import { type TokenPair, tokenMint } from './http/tokens'
import { makeWorld, type World } from './world/makeWorld'
import { addMediaOrigin, mediaFile } from './world/media'
import type { Person } from './world/records'

export interface ServiceOptions {
  /** 0 for any free port. */
  port?: number
  host?: string
  /** Further host names that clients may use. */
  hostNames?: string[]
  /**
   * The one clock for signatures, tokens, the world and the `date` header, so a test that moves it
   * moves all of them together.
   */
  now?: () => number
  /** Sessions survive a restart with the same secret. */
  secret?: Uint8Array
  /**
   * Random for each start if it is left out. Clients get it from the page settings.
   */
  signingKey?: Uint8Array
  /** How long an access token lives. */
  accessSeconds?: number
  /** The app's own files; by default those of the last build. */
  pages?: Pages
  /** Settings for the app's page, such as its ids at other companies. */
  appIds?: Partial<PageSettings>
  /** Called for each request that the app got wrong. */
  onWrong?: (request: SeenRequest) => void
}

export interface PageSettings {
  /**
   * Empty in the served page, so its requests go to the host it came from.
   * `RunningService.settings` has the full URL instead, since Node has no page to start from.
   */
  apiBaseUrl: string
  signingKey: string
  signingKeyId: string
  mediaHosts: string[]
  iconFontUrl?: string
  qqAppId?: string
  qqUniversalLink?: string
  wechatAppId?: string
  operatorAddress?: string
  supportMail?: string
  videoDomains?: string[]
}

/** What the files in `features/` receive. */
export interface Service extends Routes {
  readonly state: World
  readonly faults: Faults
  now(): number
  /** Sends a notice over the push sockets. Returns the number of receivers. */
  push(to: string | 'all', notice: unknown): number
  /** Starts a session and returns its tokens. `seconds` is the lifetime of the access token. */
  signIn(phoneOrUserId: string, seconds?: number): TokenPair & { user_id: string }
  readonly tokens: ReturnType<typeof tokenMint>
}

export interface RunningService extends Service {
  readonly url: string
  /** The settings of the app's page, for tests that run the client in Node. */
  readonly settings: PageSettings
  readonly routes: readonly Route[]
  /** The latest requests to the API, oldest first. */
  readonly seen: SeenRequest[]
  /**
   * One text per wrong request, such as "GET /login/nothing: no such request".
   */
  wrongRequests(): string[]
  /** Ends all socket connections, like a lost network. */
  dropSockets(): void
  stop(): Promise<void>
}

type App = { Bindings: HttpBindings }
type Feature = (service: Service) => void

const KEY_ID = 'stand-in-1'
/**
 * Loads the default export of each matching file when this module is imported. A new feature
 * therefore needs no entry here, but its default export must be a function that takes the service.
 */
const features = import.meta.glob<Feature>('./features/*/*.ts', { eager: true, import: 'default' })

const bearer = (header: string | undefined) => (header ?? '').replace(/^Bearer /, '')

/**
 * Turns whatever was thrown into a refusal. Planned refusals pass unchanged; an unexpected error
 * is printed, answered with 500 and counted as wrong.
 */
function wordFailure(error: unknown): Refusal {
  if (error instanceof Refusal) return error
  if (error instanceof TooLarge) return refuse(413, '内容太大了', { status: 413, wrong: error.message })
  console.error(error)
  return refuse(500, '服务器内部错误', { status: 500, wrong: String(error) })
}

/** Starts a service. Several can run in one process, because they share nothing. */
export async function startService(options: ServiceOptions = {}): Promise<RunningService> {
  const now = options.now ?? Date.now
  const signingKey = options.signingKey ?? randomBytes(32)
  const checkSignature = signatureCheck(signingKey, KEY_ID, now)
  const tokens = tokenMint(options.secret ?? randomBytes(32), now, options.accessSeconds)
  const faults = faultList()
  const state = makeWorld(now)
  const log = requestLog()
  const { seen } = log
  const table = routeTable()

  // Both refusals lack `wrong`, so an expired session or a banned account doesn't count as a
  // mistake of the app.
  const findPerson = (authorization: string | undefined): Person => {
    const session = tokens.readAccess(bearer(authorization))
    const person = session && state.people.get(session.userId)
    if (!person) throw refuse(401, '登录已过期，请重新登录', { status: 401 })
    if (person.isBanned) throw refuse(401, '账号已被封禁', { status: 401 })
    return person
  }

  const service: Service = {
    ...table.declarations,
    state,
    faults,
    now,
    tokens,
    // `sockets` is created further down, so it is looked up at the time of the call. A feature may
    // push from a handler, but not while it is adding its routes.
    push: (to, notice) => sockets.push(to, notice),
    signIn(phoneOrUserId, seconds) {
      // An id takes precedence over a phone number. If several accounts share the number, the
      // first one in the state is used.
      const person =
        state.people.get(phoneOrUserId) ?? [...state.people.values()].find((one) => one.phone === phoneOrUserId)
      if (!person) throw new Error(`nobody has the number or id ${phoneOrUserId}`)
      return { ...tokens.issue(person.id, { seconds }), user_id: person.id }
    },
  }
  // Has to run before the pages and the sorted routes are read below, or their declarations would
  // be missed.
  for (const addRoutes of Object.values(features)) addRoutes(service)

  const giveUp = (status: number) => new Response('<h1>Gateway Time-out</h1>', { status })

  const answer = async (
    route: Route | undefined,
    context: Context<App>,
    record: SeenRequest,
    arrivesAfter: number | undefined,
  ): Promise<Response> => {
    const { req } = context
    const authorization = req.header('authorization')
    // Finds out whether the route exists and who is asking. It is given to `readSignedBody` and
    // called once more afterwards, so the person is looked up again after the body has arrived. A
    // route needs a sign-in unless its spec sets `auth` to false.
    const admit = () => {
      if (!route) throw refuse(404, '接口不存在', { status: 404, wrong: 'no such request' })
      if (authorization) record.userId = tokens.readAccess(authorization)?.userId
      const { auth = true, query, body } = route.spec
      return { route, query, body, user: auth ? findPerson(authorization) : undefined }
    }
    const given = await readSignedBody(
      req.raw,
      (body) =>
        checkSignature({
          method: req.method,
          target: context.env.incoming.url ?? '',
          header: (name) => req.header(name),
          body,
          signal: req.raw.signal,
        }),
      admit,
    )
    log.addBody(record, given.value, given.bytes)
    const { user, query, body, route: known } = admit()
    // A body that isn't a JSON object counts as an empty one, so required fields are reported as
    // missing.
    const sent = asJsonObject(given.value) ?? {}
    const call: Call = {
      // On a route without required sign-in, reading `user` makes the check then and throws a 401
      // if it fails. Handlers that never read it also work for guests.
      get user() {
        return user ?? findPerson(authorization)
      },
      userId: record.userId,
      params: req.param() as Record<string, string>,
      query: query ? readFields('query', query, record.query, true) : record.query,
      body: body ? readFields('body', body, sent, given.isForm) : sent,
      context: context as unknown as Context,
    }
    // The client gets a 504 at once, yet the handler still runs later and changes the state. Its
    // errors are dropped because nobody waits for the result.
    if (arrivesAfter !== undefined) {
      void pause(arrivesAfter)
        .then(() => known.handle(call))
        .catch(() => {})
      return giveUp(504)
    }
    const result = await known.handle(call)
    return result instanceof Response ? result : envelope(result)
  }

  const respond = (route: Route | undefined) => async (context: Context<App>) => {
    const { method, path, raw } = context.req
    // read it before any `await`: a signal that is created later doesn't notice that the connection has broken
    const { signal } = raw
    // The same object is filled in while the request is handled, so an entry with status 0 is
    // still in progress.
    const record: SeenRequest = {
      method,
      path,
      query: context.req.query(),
      body: undefined,
      userId: undefined,
      status: 0,
    }
    log.add(record, context.env.incoming.url ?? '')
    // Taken exactly once per request, since taking it uses up one of its `times`.
    const fault = faults.take(method, path)
    let response: Response
    try {
      if (fault) await applyFault(fault)
      response = await answer(route, context, record, fault?.arrivesAfter)
    } catch (error) {
      const refusal = wordFailure(error)
      const { wrong, ...rest } = refusal.options
      // the request may be incomplete if its page was closed
      record.wrong = signal.aborted ? undefined : wrong
      response = envelope(refusal.options.data, { code: refusal.code, message: refusal.message, ...rest })
    }
    record.status = response.status
    if (record.wrong) options.onWrong?.(record)
    // Comes after the handling on purpose: the request has taken effect, and only its answer is
    // lost. The gateway error below works the same way.
    if (fault?.loseAnswer) {
      context.env.incoming.socket.destroy()
      // any response would count as an answer, so none is returned
      return new Promise<never>(() => {})
    }
    if (fault?.gatewayStatus) return giveUp(fault.gatewayStatus)
    response = await addMediaOrigin(response, new URL(context.req.url).origin)
    // the app reads the service's time from this
    response.headers.set('date', new Date(now()).toUTCString())
    if (fault?.cutAfter === undefined) return response
    return cutAnswer(response, fault.cutAfter, () => context.env.incoming.socket.destroy())
  }

  const pages = options.pages ?? builtPages('dist/app')
  // The ids come first, so the values below win over any of the same name.
  const pageSettings: PageSettings = {
    ...options.appIds,
    apiBaseUrl: '',
    signingKey: Buffer.from(signingKey).toString('hex'),
    signingKeyId: KEY_ID,
    mediaHosts: [],
  }

  // Handlers are tried in the order of registration. The gate comes first, a file of the app is
  // preferred to an API route for GET, and the last entry answers whatever is left with a 404.
  const app = new Hono<App>()
  app.use(gate(options.hostNames))
  app.route('/__stand-in', controlRoutes({ faults, seen, push: service.push, dropSockets: () => sockets.drop() }))
  // Media requests can meet faults too, but are neither signed nor logged. A refusal here ends the
  // request at once with a bare status, 500 if none is given.
  app.get('/media/*', async ({ req }) => {
    const fault = faults.take('GET', req.path)
    if (fault?.refuse) return new Response(null, { status: fault.refuse.status ?? 500 })
    if (fault) await applyFault(fault)
    return mediaFile(req.path, state, req.header('range'))
  })
  app.get('/frames/:mode', ({ req }) => framePage(req.param('mode'), pageSettings.mediaHosts))
  for (const [path, page] of table.pages)
    app.on(['GET', 'POST'], path, (context) => page(context as unknown as Context))
  app.get('*', async (context, next) => (await pages(context, pageSettings)) ?? next())
  const routes = table.sorted()
  for (const route of routes) app.on(route.method, route.path, respond(route))
  app.all('*', respond(undefined))

  // Settles once the server listens, or fails with its error, for example when the port is taken.
  const server = await new Promise<Server>((ready, fail) => {
    const { port = 0, host = '127.0.0.1' } = options
    const started = serve({ fetch: app.fetch, port, hostname: host }, () => ready(started as Server))
    started.once('error', fail)
  })
  // Sockets are admitted by the same signature and session rules as requests. A handshake is a GET
  // without a body, so an empty one is checked.
  const admit = (request: IncomingMessage, headers: Record<string, string | undefined>) => {
    const header = (name: string) => headers[name]
    checkSignature({ method: 'GET', target: request.url ?? '', header, body: new Uint8Array() })
    return findPerson(headers.authorization)
  }
  const sockets = openSockets(server, table.sockets, admit, options.hostNames)

  // Asks the server for its port, because with port 0 the system chooses it.
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  return {
    ...service,
    url,
    routes,
    seen,
    settings: { ...pageSettings, apiBaseUrl: url },
    wrongRequests: () => seen.flatMap(({ method, path, wrong }) => (wrong ? [`${method} ${path}: ${wrong}`] : [])),
    dropSockets: () => sockets.drop(),
    // Sockets are dropped first because `closeAllConnections` leaves upgraded connections alone.
    // Without that call, `close` could wait for connections that clients keep open.
    async stop() {
      sockets.drop()
      await new Promise((done) => {
        server.close(done)
        server.closeAllConnections()
      })
    },
  }
}
