import type { Context } from 'hono'
import type { WebSocket } from 'ws'
import type { JsonObject } from '@/core/json'
import type { Person } from '../world/records'
import type { Fields, Read } from './fields'

type Method = 'GET' | 'POST' | 'PUT' | 'DELETE'

export interface RouteSpec {
  /** false: also for users who aren't signed in. */
  auth?: boolean
  query?: Fields
  /** Fields of a JSON object or a form. */
  body?: Fields
}

type FieldsOf<S extends RouteSpec, Part extends 'query' | 'body'> = S[Part] extends Fields ? Read<S[Part]> : JsonObject

export interface Call<S extends RouteSpec = RouteSpec> {
  /** The signed-in user. Reading it refuses the request when nobody is signed in. */
  readonly user: Person
  readonly userId: string | undefined
  readonly params: Record<string, string>
  /** The declared fields, or all fields if the route declares none. */
  readonly query: FieldsOf<S, 'query'>
  readonly body: FieldsOf<S, 'body'>
  readonly context: Context
}

/** Its result becomes "data" in the answer. A `Response` is sent unchanged. */
export type Handler<S extends RouteSpec> = (call: Call<S>) => unknown

export interface Route {
  method: Method
  path: string
  spec: RouteSpec
  handle: Handler<RouteSpec>
}

type Declare = {
  <const S extends RouteSpec>(path: string, spec: S, handle: Handler<S>): void
  (path: string, handle: Handler<RouteSpec>): void
}

export interface SocketCall {
  readonly user: Person
  readonly query: URLSearchParams
  /** The named parts of the path. */
  readonly params: Readonly<Record<string, string>>
}

type OpenSocket<C> = (socket: WebSocket, call: C) => void

export interface SocketRoute {
  readonly path: string
  readonly isPlain: boolean
  readonly open: OpenSocket<SocketCall>
}

export interface Routes {
  get: Declare
  post: Declare
  put: Declare
  delete: Declare
  /** A web page of the service, such as the one for payments. It needs neither token nor signature. */
  page(path: string, answer: (context: Context) => Response | Promise<Response>): void
  /** A socket of the signed-in app, such as "/ws/live/:id". */
  socket(path: string, open: OpenSocket<SocketCall>): void
  /**
   * A socket without the app's headers, such as a call's. Everybody who knows the address can connect, so it must
   * contain a secret.
   */
  plainSocket(path: string, open: OpenSocket<Omit<SocketCall, 'user'>>): void
}

/** Sorts "/stories/mine" before "/stories/:id", whatever the order of the files. */
const rankOf = (path: string) => path.replace(/:[^/]+/g, '\u{10ffff}')

export function routeTable() {
  const routes: Route[] = []
  const pages = new Map<string, (context: Context) => Response | Promise<Response>>()
  const sockets: SocketRoute[] = []
  const declare =
    (method: Method): Declare =>
    (path: string, ...rest: unknown[]) => {
      const [spec, handle] = (rest.length === 2 ? rest : [{}, rest[0]]) as [RouteSpec, Handler<RouteSpec>]
      if (routes.some((known) => known.method === method && known.path === path))
        throw new Error(`${method} ${path} is declared twice in service/features`)
      routes.push({ method, path, spec, handle })
    }
  const declarations: Routes = {
    get: declare('GET'),
    post: declare('POST'),
    put: declare('PUT'),
    delete: declare('DELETE'),
    page: (path, answer) => void pages.set(path, answer),
    socket: (path, open) => void sockets.push({ path, isPlain: false, open }),
    plainSocket: (path, open) => void sockets.push({ path, isPlain: true, open }),
  }
  return {
    declarations,
    pages,
    sockets,
    sorted: (): Route[] =>
      routes
        .map((route) => ({ route, rank: rankOf(route.path) }))
        .sort((a, b) => (a.rank < b.rank ? -1 : 1))
        .map(({ route }) => route),
  }
}
