import { type JsonObject, readInt, readPositiveInt } from '@/core/json'
import { type Page, router } from '@/core/router'
import { session } from '@/core/session'
import { haptic } from '@/platform/phone'
import { showToast, tellFailure } from '@/ui/feedback'
import { fetchDeletionSnapshot, requestAccountDeletion } from './api'
import { tellChangeFailure } from './tellChangeFailure'

/** What the user will lose, and after how many days. */
export interface AccountDeletionSnapshot {
  readonly coolOffDays: number
  readonly agentCount: number
  readonly energy: number
  readonly copperCoins: number
  readonly microCoins: number
}

export const readDeletionSnapshot = (data: JsonObject): AccountDeletionSnapshot => ({
  coolOffDays: readPositiveInt(data.coolOffDays, 7),
  agentCount: readInt(data.agentCount),
  energy: readInt(data.energy),
  copperCoins: readInt(data.copperCoins),
  microCoins: readInt(data.microCoins),
})

/** The two questions before an account is deleted. Only `true` counts as a yes. */
export interface DeletionDialogs {
  showNotice(snapshot: AccountDeletionSnapshot): Promise<boolean | undefined>
  askForWord(): Promise<boolean | undefined>
  /** Shows a text until the answer arrives. The user can't leave the page meanwhile. */
  showProgress<T>(text: string, answer: Promise<T>): Promise<T>
}

const showLongToast = (text: string) => showToast(text, { long: true })

/** Pages on which the user is already being asked, so that a second tap does nothing. */
const asking = new WeakSet<object>()

/** Asks the user twice, requests the deletion and signs out. After a failure, the user stays signed in. */
export async function deleteAccount(page: Pick<Page, 'alive'>, dialogs: DeletionDialogs): Promise<void> {
  if (asking.has(page)) return
  asking.add(page)
  try {
    await askAndDelete(page, dialogs)
  } finally {
    asking.delete(page)
  }
}

async function askAndDelete(page: Pick<Page, 'alive'>, dialogs: DeletionDialogs) {
  haptic('heavy')
  let snapshot: AccountDeletionSnapshot
  try {
    snapshot = readDeletionSnapshot(await dialogs.showProgress('正在读取资产信息', fetchDeletionSnapshot()))
  } catch (error) {
    if (page.alive) tellFailure(error, '资产信息加载失败，请稍后重试', showToast)
    return
  }
  if (!page.alive || (await dialogs.showNotice(snapshot)) !== true) return
  if (!page.alive || (await dialogs.askForWord()) !== true) return
  if (!page.alive) return

  // From here on, the user is told the outcome even after leaving the page.
  const asked = session.generation()
  try {
    await dialogs.showProgress('正在注销账号', requestAccountDeletion(await session.readRefreshToken()))
  } catch (error) {
    const unclear = '没有收到注销结果，申请可能已经提交。重新登录即可取消注销'
    return tellChangeFailure(error, { refused: '注销申请失败，请稍后重试', unclear }, showLongToast)
  }
  if (asked === session.generation()) await session.signOut()
  showLongToast(`账号已进入 ${snapshot.coolOffDays} 天冷静期，期间登录即可取消注销`)
  if (!(await session.readAccessToken())) router.go('/loginPage')
}
