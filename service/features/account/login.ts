/*
 * Signs users in by text message, password or an outside account, and binds phone numbers. Each of
 * these ways first finds the matching accounts and hands them to `answerProof`, which signs in,
 * offers a choice or asks for a phone number. The last two answers carry a ticket, and the request
 * that follows brings it back. An unknown phone number gets a registration ticket instead, which
 * leads to a new account. Codes are spent only when a step succeeds, so users can repeat one that
 * was refused.
 */
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { checkCode, maskPhone, sendCode, spendCode } from '../../shared/account/phoneCodes'
import {
  answerSignIn,
  describeCandidate,
  MAX_ACCOUNTS_PER_PHONE,
  peopleWithPhone,
  ticketDesk,
} from '../../shared/account/signIns'
import { openPurse } from '../../world/purse'
import type { Person } from '../../world/records'

/** Signing in with this number leads to an account that must bind a phone number. */
const NUMBER_OF_GUEST = '13800000005'
/**
 * The account is looked up by this id, not by its phone number, so it has to exist in
 * `state.people`.
 */
const GUEST = '20051'

/** All ways to sign in, and binding a phone number. `PEOPLE` lists the numbers and what they lead to. */
export default function addLogin(service: Service) {
  const { state } = service
  const choices = ticketDesk<string[]>(service, '选择凭证已过期，请重新登录')
  const bindings = ticketDesk<string>(service, '绑定凭证已过期，请重新登录')
  const registrations = ticketDesk<string>(service, '注册凭证已过期，请重新获取验证码')

  // The cast hides that an unknown id gives undefined. Callers pass ids from tickets or known
  // accounts, except `answerOutside`, which relies on the undefined.
  const personOf = (id: string) => state.people.get(id) as Person

  /** Signs in, or asks the user to choose one of several accounts or to bind a phone number. */
  const answerProof = (people: Person[]) => {
    // Callers refuse an empty list themselves, so in practice a choice is offered for two or more
    // accounts.
    const [first] = people
    if (people.length > 1 || !first) {
      const select_ticket = choices.issue(people.map(({ id }) => id))
      return { need_select_account: true, purpose: 'LOGIN', select_ticket, accounts: people.map(describeCandidate) }
    }
    // A banned account without a phone number isn't asked to bind one but goes straight on to
    // `answerSignIn`.
    if (!first.phone && !first.isBanned) return { need_bind_phone: true, bind_ticket: bindings.issue(first.id) }
    return answerSignIn(service, first)
  }

  const makePerson = (name: string, phone?: string): Person => {
    const id = state.nextId()
    const person: Person = {
      id,
      displayId: id.slice(-5),
      // new accounts have no account name, so nobody can sign in with one
      account: '',
      name,
      avatarUrl: '',
      introduction: '',
      gender: '保密',
      phone,
      purse: openPurse({ energy: 100 }, service.now),
      personas: [],
      follows: new Map(),
      blocked: new Map(),
      createdAt: service.now(),
    }
    // The purse was opened with the same 100 energy above. Change both numbers together, or the
    // entry no longer matches the balance.
    person.purse.remember('energy', 100, '新人见面礼', person.createdAt)
    state.people.set(id, person)
    return person
  }

  const bindPhone = (person: Person, phone: string, code: string) => {
    checkCode(state, phone, code)
    // The limit is checked before the code is spent and the number is stored, so a refusal changes
    // nothing.
    const count = peopleWithPhone(service, phone).length
    if (count >= MAX_ACCOUNTS_PER_PHONE) throw refuse(409, `该手机号已绑定 ${count} 个账号，不能再绑定`)
    spendCode(state, phone)
    person.phone = phone
  }

  service.get('/login/options', { auth: false }, () => ({
    wechat_enabled: true,
    qq_enabled: true,
    phone_enabled: true,
  }))

  service.post('/login/sms/send', { auth: false, body: { phone: 'text' } }, ({ body }) => sendCode(state, body.phone))

  service.post('/login/loginWithSms', { auth: false, body: { phone: 'text', code: 'text' } }, ({ body }) => {
    const { phone, code } = body
    checkCode(state, phone, code)
    const people = phone === NUMBER_OF_GUEST ? [personOf(GUEST)] : peopleWithPhone(service, phone)
    // the code stays valid, so that users who cancel the registration can try again
    if (people.length === 0)
      throw refuse(428, '该手机号尚未注册', { data: { register_ticket: registrations.issue(phone) } })
    spendCode(state, phone)
    return answerProof(people)
  })

  service.post('/login/registerWithSms', { auth: false, body: { register_ticket: 'text' } }, ({ body }) => {
    // The ticket holds the number whose code was checked in `loginWithSms`, so the client can't
    // register a different one. That code was left valid there and is spent here.
    const phone = registrations.read(body.register_ticket)
    registrations.end(body.register_ticket)
    spendCode(state, phone)
    return answerSignIn(service, makePerson(`新朋友${phone.slice(-4)}`, phone))
  })

  service.post(
    '/login/loginWithPassword',
    { auth: false, body: { username: 'text', password: 'text' } },
    ({ body }) => {
      const { username, password } = body
      // The name may be an account name or a phone number. Two accounts that share a number but
      // not the password give one match and sign in directly; with the same password both match,
      // and the user has to choose.
      const people = [...state.people.values()].filter(
        (person) => [person.account, person.phone].includes(username) && person.password === password,
      )
      if (people.length === 0) throw refuse(400, '账号或密码错误')
      return answerProof(people)
    },
  )

  // Maps "wx …" or "qq …" to the id of an account. The prefix keeps equal keys of the two services
  // apart. The map lives in memory and starts empty with each call of `addLogin`.
  const outside = new Map<string, string>()
  /** Users who sign in with another company's account get a new account here the first time. */
  const answerOutside = (key: string, name: string) => {
    // A new account has no phone number, so the first sign-in is answered with a request to bind
    // one.
    const person = personOf(outside.get(key) ?? '') ?? makePerson(name)
    outside.set(key, person.id)
    return answerProof([person])
  }
  service.post('/login/loginWithWx', { auth: false, body: { code: 'text' } }, ({ body }) =>
    answerOutside(`wx ${body.code}`, '微信用户'),
  )
  service.post('/login/loginWithQQ', { auth: false, body: { qq: 'object' } }, ({ body }) => {
    const { access_token, openid, oauth_consumer_key } = body.qq
    if (!access_token || !openid || !oauth_consumer_key)
      throw refuse(400, 'QQ 登录参数错误', { status: 400, wrong: 'body "qq" lacks a field' })
    return answerOutside(`qq ${openid}`, 'QQ用户')
  })

  service.post(
    '/login/selectAccount',
    { auth: false, body: { select_ticket: 'text', user_id: 'id' } },
    ({ body: { select_ticket, user_id } }) => {
      if (!choices.read(select_ticket).includes(user_id)) throw refuse(400, '请选择列表里的账号', { status: 400 })
      // The ticket ends only after the answer exists; if `answerSignIn` throws, the choice stays
      // open.
      const answer = answerSignIn(service, personOf(user_id))
      choices.end(select_ticket)
      return answer
    },
  )

  const bindBody = { bind_ticket: 'text', phone: 'text', code: 'text' } as const
  service.post('/login/bindPhone', { auth: false, body: bindBody }, ({ body }) => {
    const person = personOf(bindings.read(body.bind_ticket))
    bindPhone(person, body.phone, body.code)
    // A wrong code or a full number throws before this line, so the same ticket works for the next
    // try.
    bindings.end(body.bind_ticket)
    return answerSignIn(service, person)
  })

  service.post('/login/bindPhoneForCurrentUser', { body: { phone: 'text', code: 'text' } }, ({ user, body }) => {
    bindPhone(user, body.phone, body.code)
    return { phone: maskPhone(body.phone) }
  })

  service.get('/login/phoneStatus', ({ user }) => ({
    bound: user.phone !== undefined,
    phone: maskPhone(user.phone ?? ''),
    required: false,
    guest: user.phone === undefined,
    max_accounts_per_phone: MAX_ACCOUNTS_PER_PHONE,
  }))
}
