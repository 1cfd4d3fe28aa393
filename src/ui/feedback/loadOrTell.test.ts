import { beforeEach, expect, test, vi } from 'vitest'
import { askServedBuild, reloadApp } from '@/platform/servedBuild'
import { confirmInDialog } from '../sheets'
import { loadOrTell } from './loadOrTell'
import { toastSlot } from './slots'

vi.mock('@/platform/servedBuild', () => ({ askServedBuild: vi.fn(), reloadApp: vi.fn() }))
vi.mock('../sheets', () => ({ confirmInDialog: vi.fn(async () => true) }))

beforeEach(() => {
  vi.clearAllMocks()
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  toastSlot.clear()
})

const sheet = { open: () => {} }

test.each([
  ['no network', undefined, 9, { code: undefined, told: '网络连接失败', dialog: undefined, reloads: 0 }],
  ['no network for a short time', 'same', 1, { code: sheet, told: undefined, dialog: undefined, reloads: 0 }],
  [
    'a browser that caches the failure',
    'same',
    9,
    { code: undefined, told: undefined, dialog: '没能打开', reloads: 1 },
  ],
  ['a new build on the server', 'other', 9, { code: undefined, told: undefined, dialog: '澜汀有新版本了', reloads: 1 }],
] as const)('a tap whose code fails to load is repeated or explained: %s', async (_, served, failures, expected) => {
  vi.mocked(askServedBuild).mockResolvedValue(served)
  let tries = 0
  const code = await loadOrTell(async () => {
    if (++tries <= failures) throw new TypeError('Failed to fetch dynamically imported module')
    return sheet
  })
  const [dialog] = vi.mocked(confirmInDialog).mock.calls[0] ?? []
  const reloads = vi.mocked(reloadApp).mock.calls.length
  expect({ code, told: toastSlot.get()?.text, dialog: dialog?.title, reloads }).toEqual(expected)
})
