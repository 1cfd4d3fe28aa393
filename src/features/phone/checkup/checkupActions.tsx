import { stateHolder, type Watchable } from '@/core/holders'
import { lazyScreen, type Page, router } from '@/core/router'
import { haptic } from '@/platform/phone'
import { showToast } from '@/ui/feedback'
import { createCheckup } from './checkup'
import type { CheckupItem, LockedApp } from './records'
import { openReport, tellCheckupFailure } from './report/openReport'
import { askForLastResult, confirmCheck } from './sheets'

const CheckupRecordsPage = lazyScreen(() => import('./history/CheckupRecordsPage'))

/** The actions for taps on the agent's phone. */
export function createCheckupActions(page: Page, agentId: string) {
  const checkup = createCheckup(page, agentId)
  /** The app whose report is being ordered or opened. Only one can be at a time. */
  const busyType = stateHolder<string | undefined>(undefined)
  let isAsking = false

  function openRecords() {
    haptic()
    void router.pushPage(<CheckupRecordsPage agentId={agentId} />, { look: 'phone' })
  }

  async function order(item: CheckupItem) {
    const now = await checkup.check(item)
    if (!now) return
    const isWritten = !now.isPending && now.latestReportId !== item.latestReportId
    showToast(isWritten ? '报告已经生成' : '已转入后台生成')
    if (isWritten) await openReport(page, now.latestReportId, '报告已经生成，再点一次就能看，不花能量')
    else if (page.isCurrent()) openRecords()
  }
  /**
   * Asks the user to confirm the price. Returns the function that orders the report, or undefined if the user refuses.
   */
  const orderAfterAsking = async (item: CheckupItem) => {
    if (await checkup.isUnheard(item)) {
      showToast('上次的报告已经生成，这次没有再花能量')
      return () => openReport(page, item.latestReportId)
    }
    const readEnergy = () => checkup.state.get().value?.energy ?? 0
    // the balance may have grown, so load it again before telling the user that it is too low
    if (readEnergy() < item.requiredEnergy) await checkup.refresh()
    if (!page.isCurrent()) return undefined
    const isConfirmed = await confirmCheck({ item, energy: readEnergy(), isRepeat: item.latestReportId !== '' })
    return isConfirmed ? () => order(item) : undefined
  }
  async function showLast(item: CheckupItem) {
    // the user sees the report now, so it doesn't count as unheard any more
    await checkup.isUnheard(item)
    await openReport(page, item.latestReportId)
  }

  /** Asks the user, then runs what `ask` returns. Only one action can run at a time. */
  async function act(item: CheckupItem, ask: () => Promise<(() => Promise<void>) | undefined>, isLongPress = false) {
    if (busyType.get() || isAsking) return
    haptic(isLongPress ? 'medium' : 'selection')
    isAsking = true
    const work = await ask().finally(() => {
      isAsking = false
    })
    if (!work || !page.alive) return
    busyType.set(item.type)
    try {
      await work()
    } catch (error) {
      if (page.alive) tellCheckupFailure(error)
    } finally {
      busyType.set(undefined)
    }
  }

  return {
    state: checkup.state,
    asking: checkup.asking,
    busyType: busyType as Watchable<string | undefined>,
    refresh: checkup.refresh,
    openRecords,

    async askForPhone() {
      haptic('medium')
      try {
        await checkup.askForPhone()
      } catch (error) {
        if (page.alive) tellCheckupFailure(error)
      }
    },
    open(item: CheckupItem) {
      const { latestReportId, isPending } = item
      return act(item, async () => {
        const wantsNew = latestReportId === '' || (await askForLastResult(item))
        if (wantsNew === false) return () => showLast(item)
        if (wantsNew && isPending) openRecords()
        return wantsNew && !isPending ? orderAfterAsking(item) : undefined
      })
    },
    async recheck(item: CheckupItem) {
      if (!item.isPending) await act(item, () => orderAfterAsking(item), true)
    },
    tellRefusal({ refusal }: LockedApp) {
      haptic()
      showToast(refusal || 'ta 没让你看这个')
    },
  }
}
