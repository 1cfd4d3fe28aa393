/*
 * Renews and ends sessions. Both ways to renew read a session from a token and pass it to `renew`,
 * which issues new tokens for the same user.
 */
import { refuse } from '../../http/answers'
import type { Service } from '../../server'

export default function addSession(service: Service) {
  const { tokens, state } = service

  // Looks the person up again each time, so a ban or a deleted account takes effect at the next
  // renewal: 401 without a session or person, 403 for a ban.
  const renew = (session: { userId: string; session: string } | undefined) => {
    const person = session && state.people.get(session.userId)
    if (!person) throw refuse(401, '登录已失效，请重新登录', { status: 401 })
    if (person.isBanned) throw refuse(403, '账号已被封禁，如有疑问请联系客服', { status: 403 })
    return { ...tokens.issue(person.id, session), user_id: person.id }
  }

  service.post('/login/refresh', { auth: false, body: { refresh_token: 'text' } }, ({ body }) =>
    renew(tokens.readRefresh(body.refresh_token)),
  )

  service.post('/auth/session/upgrade', { auth: false }, ({ context }) =>
    renew(tokens.readAccess(context.req.header('authorization') ?? '')),
  )

  // Signing out also works with an expired token, because the session ends anyway.
  service.post('/auth/session/logout', { auth: false, body: { refresh_token: 'text?' } }, ({ body, context }) => {
    const session =
      tokens.readAccess(context.req.header('authorization') ?? '') ?? tokens.readRefresh(body.refresh_token ?? '')
    // Without a readable token there is nothing to end, and the request still succeeds.
    if (session) tokens.end(session.session)
  })
}
