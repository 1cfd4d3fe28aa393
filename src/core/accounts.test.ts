import { expect, test } from 'vitest'
import { parseLoginOptions, readPendingAccountChoice } from './accounts'
import { parsePhoneBindingStatus } from './phoneBinding'

test('every way to sign in is offered unless the service clearly says no', () => {
  const options = parseLoginOptions({ wechat_enabled: 'no', qq_enabled: ' 0 ', phone_enabled: 0 })
  expect(options).toEqual({ wechat: true, qq: false, phone: false })
  expect(parseLoginOptions('down')).toEqual({ wechat: true, qq: true, phone: true })
})

test('the account choice lists each valid account once', () => {
  const seconds = new Date(2024, 0, 5, 12).getTime() / 1000
  const accounts = [
    { user_id: 7, login_methods: ['sms', 'Phone', 'WX', 'wechat', 'email'], create_date: seconds, banned: '1' },
    { userId: '7', userName: 'twice' },
    { user_id: 'null' },
    'nobody',
    { user_id: '8', user_name: 'NULL', create_date: '2023-12-01 08:00' },
    { user_id: '9', create_date: seconds * 1000 },
  ]
  const choice = readPendingAccountChoice({
    need_select_account: 1,
    select_ticket: 't',
    purpose: ' reset_password ',
    accounts,
  })
  expect(choice).toMatchObject({
    selectTicket: 't',
    purpose: 'passwordReset',
    candidates: [
      { userId: '7', loginMethods: ['phone', 'wechat'], createDate: '2024-01-05', banned: true },
      { userId: '8', userName: '', createDate: '2023-12-01' },
      { userId: '9', createDate: '2024-01-05' },
    ],
  })
  expect(readPendingAccountChoice({ need_select_account: true, select_ticket: 't', accounts: [{}] })).toBeUndefined()
  expect(readPendingAccountChoice({ select_ticket: 't', accounts })).toBeUndefined()
})

test.each([
  [{}, { bound: false, phone: '', guest: undefined, maxAccountsPerPhone: 3 }],
  [
    { bound: 'TRUE', phone: ' Null ', guest: null, max_accounts_per_phone: 0 },
    { bound: true, phone: '', guest: undefined },
  ],
  [
    { bound: 'yes', guest: 0, max_accounts_per_phone: ' 5 ' },
    { bound: false, guest: false, maxAccountsPerPhone: 5 },
  ],
  [{ max_accounts_per_phone: -2 }, { maxAccountsPerPhone: 3 }],
])('the binding status %j is read as %j', (data, expected) => {
  expect(parsePhoneBindingStatus(data)).toMatchObject(expected)
})
