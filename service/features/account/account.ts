/*
 * Lets users reset, set or change their password, move to another phone number, manage their block
 * list and ask for the deletion of their account. Flows that take several requests are joined by
 * tickets: one request issues a ticket that holds one or more user ids, and the next reads it,
 * compares it with what was sent and ends it. Handlers check first and change state afterwards, so
 * a refusal leaves the code or ticket unspent for another try. A password reset, a new phone
 * number and a request for deletion also end the user's sessions.
 */
import { writeChinaTime } from '@/core/chinaTime'
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { checkCode, maskPhone, sendCode, spendCode } from '../../shared/account/phoneCodes'
import { describeCandidate, MAX_ACCOUNTS_PER_PHONE, peopleWithPhone, ticketDesk } from '../../shared/account/signIns'
import { describeFrame } from '../../shared/describeFrame'
import type { Person } from '../../world/records'

const COOL_OFF_DAYS = 7

/** Passwords, the change of the phone number, the block list, and the deletion of the account. */
export default function addAccount(service: Service) {
  const { state, tokens } = service
  // `choices` holds the ids of all accounts a user may pick from, while the two desks below hold
  // the single id of the user who passed the check.
  const choices = ticketDesk<string[]>(service, '选择凭证已过期，请重新验证')
  const checks = ticketDesk<string>(service, '账号核查已过期，请重新核查')
  const changes = ticketDesk<string>(service, '身份验证已过期，请重新验证')

  /** Also ends all sessions, because somebody else may have known the old password. */
  const resetPassword = (person: Person, password: string) => {
    // Both checks come before the first change, so a refused reset keeps the old password and the
    // sessions. Lengths of exactly 6 and 128 are accepted.
    if (password.length < 6 || password.length > 128) throw refuse(400, '密码长度应为 6～128 位')
    if (person.isBanned) throw refuse(403, '账号因发布违规内容已被封禁')
    person.password = password
    tokens.endAll(person.id)
  }

  const phoneOf = (person: Person): string => {
    if (!person.phone) throw refuse(400, '你的账号还没有绑定手机号')
    return person.phone
  }

  const resetBody = { phone: 'text', code: 'text', password: 'text' } as const
  service.post('/login/password/reset', { auth: false, body: resetBody }, ({ body: { phone, code, password } }) => {
    checkCode(state, phone, code)
    const people = peopleWithPhone(service, phone)
    const [only] = people
    if (!only) throw refuse(400, '该手机号尚未注册')
    // The password is set at once only if the number has a single account. With three accounts
    // nothing is changed yet: the answer carries a ticket for the three ids, and the password has
    // to be sent again with the choice.
    if (people.length === 1) resetPassword(only, password)
    // Comes after `resetPassword`, which may throw: a password that is too short must not cost the
    // user the code.
    spendCode(state, phone)
    if (people.length === 1) return null
    const select_ticket = choices.issue(people.map(({ id }) => id))
    const accounts = people.map(describeCandidate)
    return { need_select_account: true, purpose: 'PASSWORD_RESET', select_ticket, accounts }
  })

  const selectBody = { select_ticket: 'text', user_id: 'id', password: 'text' } as const
  service.post('/login/password/reset/select', { auth: false, body: selectBody }, ({ body }) => {
    const person = state.people.get(body.user_id)
    // The code is already spent here, so the ticket is the only proof. The id must be one of those
    // it was issued for, and the account must still exist.
    if (!choices.read(body.select_ticket).includes(body.user_id) || !person) throw refuse(400, '请选择列表里的账号')
    resetPassword(person, body.password)
    choices.end(body.select_ticket)
  })

  service.get('/login/password/status', ({ user }) => ({
    has_password: user.password !== undefined,
    has_phone: user.phone !== undefined,
    phone: maskPhone(user.phone ?? ''),
  }))

  service.post('/login/password/set-by-sms', { body: { code: 'text', password: 'text' } }, ({ user, body }) => {
    // The number comes from the account and not from the request, so a code for some other number
    // is of no use here.
    const phone = phoneOf(user)
    checkCode(state, phone, body.code)
    spendCode(state, phone)
    user.password = body.password
  })

  // Users without a password can't confirm an account name, so the app must not ask for it.
  service.get('/user/getMockAccount', ({ user }) => ({
    masked_account: user.password ? describeCandidate(user).account_masked : '',
  }))

  service.get('/user/verifyAccount', { query: { account: 'text' } }, ({ user, query }) =>
    query.account === user.account
      ? { status: 'success', verify_token: checks.issue(user.id) }
      : { status: 'error', message: '账号不匹配，请重新输入' },
  )

  const changeBody = { account: 'text', password: 'text', verify_token: 'text' } as const
  service.post('/user/changePassword', { body: changeBody }, ({ user, body }) => {
    // The token holds the id of the user who confirmed the account name, so a token issued to
    // somebody else is refused.
    if (checks.read(body.verify_token) !== user.id || body.account !== user.account)
      throw refuse(400, '账号核查未通过，请重新核查')
    if (body.password === user.password) throw refuse(400, '新密码不能和原密码相同')
    checks.end(body.verify_token)
    user.password = body.password
  })

  service.post('/login/phone/change/send-current', ({ user }) => {
    const phone = phoneOf(user)
    return { ...sendCode(state, phone), phone: maskPhone(phone) }
  })

  const verifyBody = { method: 'text', code: 'text?', password: 'text?' } as const
  service.post('/login/phone/change/verify', { body: verifyBody }, ({ user, body }) => {
    const phone = phoneOf(user)
    if (body.method === 'password') {
      if (body.password !== user.password) throw refuse(400, '登录密码错误')
    } else {
      checkCode(state, phone, body.code ?? '')
      spendCode(state, phone)
    }
    // This ticket stands for the proof of identity, whichever method was used. The confirming
    // request needs it together with a code for the new number.
    return { ticket: changes.issue(user.id) }
  })

  const confirmBody = { ticket: 'text', phone: 'text', code: 'text' } as const
  service.post('/login/phone/change/confirm', { body: confirmBody }, ({ user, body: { ticket, phone, code } }) => {
    if (changes.read(ticket) !== user.id) throw refuse(400, '请重新验证身份')
    checkCode(state, phone, code)
    if (phone === user.phone) throw refuse(409, '新手机号和当前绑定的手机号相同')
    // Counts the accounts that have the new number already. Reaching the maximum is enough for a
    // refusal, because this account would come on top.
    const count = peopleWithPhone(service, phone).length
    if (count >= MAX_ACCOUNTS_PER_PHONE) throw refuse(409, `该手机号已绑定 ${count} 个账号，不能再绑定`)
    spendCode(state, phone)
    changes.end(ticket)
    user.phone = phone
    tokens.endAll(user.id)
    return { phone: maskPhone(phone) }
  })

  service.get('/user/blocked-users', { query: { page: 'int', page_size: 'int' } }, ({ user, query }) => {
    const { page, page_size } = query
    // Pages count from 0. With `page` 1 and `page_size` 20 the slice runs from 20 to 40, and
    // `hasMore` is true from the 41st entry on.
    const end = (page + 1) * page_size
    const newestFirst = [...user.blocked].sort(([, one], [, other]) => other - one)
    const items = newestFirst.slice(page * page_size, end).map(([id, at]) => {
      // A blocked account may be gone by now. Its entry stays in the list with a substitute name,
      // so that it can still be removed.
      const person = state.people.get(id)
      return {
        user_id: id,
        user_name: person?.name ?? '已注销用户',
        avatar_url: person?.avatarUrl ?? '',
        ...describeFrame(person),
        account_deleted: person === undefined,
        blocked_at: writeChinaTime(at),
      }
    })
    return { items, hasMore: end < newestFirst.length, total: newestFirst.length }
  })

  service.delete('/user/block', { query: { user_id: 'id' } }, ({ user, query }) => {
    // `Map.delete` returns false if the id wasn't there, which makes a second removal a 404.
    if (!user.blocked.delete(query.user_id)) throw refuse(404, '你没有拉黑这个用户')
  })

  service.get('/user/logout-account/snapshot', ({ user }) => ({
    coolOffDays: COOL_OFF_DAYS,
    agentCount: [...state.agents.values()].filter(({ authorId }) => authorId === user.id).length,
    energy: user.purse.energy,
    copperCoins: user.purse.copper,
    microCoins: user.purse.virtual,
  }))

  service.post('/user/logout-account', { body: { refresh_token: 'text?' } }, ({ user }) => {
    // Only sets the time, 7 × 86,400,000 = 604,800,000 ms from now. The account and its data stay
    // in place here.
    user.leavesAt = service.now() + COOL_OFF_DAYS * 86_400_000
    tokens.endAll(user.id)
  })
}
