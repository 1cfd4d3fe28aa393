import { beforeEach, expect, test, vi } from 'vitest'
import { runTestService } from '@/core/testKit'
import type { InstallerAnswer } from '@/platform/packageInstaller'
import { askServedBuild } from '@/platform/servedBuild'
import { createAppUpdate } from './appUpdate'
import { checkAppVersion, checkForUpdate, parseUpdateInfo, type UpdateInfo } from './versionCheck'

vi.mock('@/platform/servedBuild', () => ({ askServedBuild: vi.fn() }))

const running = runTestService({ phone: '13800000002' })

beforeEach(() => {
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  vi.mocked(askServedBuild).mockResolvedValue('other')
})

async function startUpdate(changes: Partial<UpdateInfo> = {}, answer: InstallerAnswer = { kind: 'done' }) {
  const info = await checkForUpdate('1.0.9')
  if (!info) throw new Error('no update')
  const installer = { requestPermission: vi.fn(async () => true), open: vi.fn(async (_file: File) => answer) }
  const update = createAppUpdate({ ...info, ...changes }, installer)
  return { update, installer, path: new URL(info.apkUrl).pathname }
}

test('the service decides whether an update is offered, and a manual check always finds it', async () => {
  expect(await checkForUpdate('1.0.9')).toMatchObject({ newVersion: '1.1.0', mustUpdate: false })
  expect(await checkForUpdate('1.1')).toBeUndefined()
  await running.signIn('13800000001')
  expect(await checkForUpdate('1.0.9')).toBeUndefined()
  expect(await checkAppVersion('1.0.9+7')).toMatchObject({
    installedVersion: '1.0.9+7',
    update: { newVersion: '1.1.0' },
  })
  expect((await checkAppVersion('1.10.0')).update).toBeUndefined()
  expect(parseUpdateInfo({})).toMatchObject({ hasUpdate: true, mustUpdate: false, newVersion: '', apkMd5: '' })
  expect(() => parseUpdateInfo({ has_must: 'false' })).toThrow()
})

test.each(['same', undefined] as const)(
  "no update is offered in a browser if a reload wouldn't bring it (served build: %s)",
  async (served) => {
    vi.mocked(askServedBuild).mockResolvedValue(served)
    expect([await checkForUpdate('1.0.9'), (await checkAppVersion('1.0.9')).update]).toEqual([undefined, undefined])
  },
)

test('a verified package goes to the installer, and can be installed again without another download', async () => {
  const { update, installer } = await startUpdate({ newVersion: '../2.0/ß+1' }, { kind: 'noAppToOpen' })
  const progress: number[] = []
  update.state.watch((state) => progress.push(state.progress))
  await update.start()
  expect(update.state.get()).toEqual({ phase: 'ready', progress: 1, errorText: '未找到安装器，请改用浏览器下载安装' })
  expect(progress.some((part) => part > 0 && part < 1)).toBe(true)
  installer.open.mockResolvedValue({ kind: 'done' })
  await update.start()
  expect(update.state.get()).toEqual({ phase: 'ready', progress: 1, errorText: undefined })
  expect(installer.open.mock.calls.map(([file]) => [file.name, file.size])).toEqual(
    Array(2).fill(['app_update-..2.0+1.apk', 3_000_000]),
  )
  expect(installer.requestPermission).toHaveBeenCalledOnce()
})

test.each([
  ['a package with a wrong checksum', { apkMd5: '0'.repeat(32) }, '下载失败或安装包校验不通过，请重试'],
  ['a package without a checksum', { apkMd5: ' ' }, '安装包缺少校验信息，请改用浏览器下载安装'],
  ['a package from an invalid address', { apkUrl: 'data:,apk' }, '安装包的下载地址无效，请稍后重试'],
])('%s is not installed', async (_, changes, errorText) => {
  const { update, installer } = await startUpdate(changes)
  await update.start()
  expect(update.state.get()).toMatchObject({ phase: 'idle', errorText })
  expect(installer.open).not.toHaveBeenCalled()
})

test('an update stops without the permission to install it, and can be started again', async () => {
  const { update, installer } = await startUpdate()
  installer.requestPermission.mockResolvedValueOnce(false)
  await update.start()
  expect(update.state.get()).toMatchObject({ phase: 'idle', errorText: '需要安装权限才能更新' })
  await update.start()
  expect(update.state.get().phase).toBe('ready')
})

test('a cancelled download does not affect the next one', async () => {
  const { update, installer, path } = await startUpdate()
  running.service.faults.add({ path, times: 1, delay: 500 })
  const first = update.start()
  await vi.waitFor(() => expect(update.state.get().phase).toBe('downloading'), { interval: 1 })
  update.cancel()
  expect(update.state.get()).toMatchObject({ phase: 'idle', errorText: '下载失败或安装包校验不通过，请重试' })
  const second = update.start()
  await first
  expect(update.state.get().errorText).toBeUndefined()
  await second
  expect(update.state.get().phase).toBe('ready')
  expect(installer.open).toHaveBeenCalledOnce()
})
