import { poller } from '@/core/appLife'
import { holderFamily, stateHolder, type Watchable } from '@/core/holders'
import { pagedHolder } from '@/core/pagedHolder'
import { type Page, router } from '@/core/router'
import { isTaskActive } from '@/shared/paidTasks'
import { showToast } from '@/ui/feedback'
import { fetchArchivePage } from './api'
import { ARCHIVE_FILTERS, type ArchiveEntry, type ArchiveFilter } from './archiveEntry'

/** Everything that was written in the background. The list is renewed regularly while something is being written. */
export function createArchive(page: Pick<Page, 'alive' | 'isCurrent' | 'onClose'>) {
  const filter = stateHolder<ArchiveFilter>('all')
  const lists = holderFamily((wanted: ArchiveFilter) => {
    const list = pagedHolder({
      load: (number) => fetchArchivePage(wanted, number),
      keyOf: ({ id }: ArchiveEntry) => id,
    })
    const looks = poller(page, {
      every: 5000,
      followApp: true,
      when: () => page.isCurrent() && wanted === filter.get(),
      tick: () => list.renew({ quietly: true }),
    })
    list.state.watch(({ items }) => (items.some(isTaskActive) ? looks.start() : looks.stop()))
    return list
  })

  async function open(entry: ArchiveEntry): Promise<void> {
    const { agentId: model_id, agentName: model_name, avatarUrl: avatar_url, feature, status, resultId } = entry
    if (status === 'failed') {
      const reason = entry.isRefunded ? '生成失败，本次消耗已返还' : '生成失败，请稍后重试'
      return showToast(entry.errorMessage || reason, { long: true })
    }
    const about = {
      model_id,
      model_name,
      avatar_url,
      ...(status === 'succeeded' && resultId && { result_id: resultId }),
    }
    if (feature === 'phoneInspection') await router.push('/phoneInspection', about)
    else await router.push('/characterInsight', { ...about, feature_type: ARCHIVE_FILTERS[feature].wire ?? '' })
    // the user may have ordered something new on that page
    if (page.alive) await lists.of(filter.get()).renew()
  }
  return {
    filter: filter as Watchable<ArchiveFilter>,
    listOf: lists.of,
    choose(next: ArchiveFilter) {
      if (next === filter.get()) return
      filter.set(next)
      // the screen starts the first load by itself. Later the old rows stay until the new ones have arrived
      const list = lists.of(next)
      if (!list.state.get().loading) void list.renew()
    },
    open,
  }
}
