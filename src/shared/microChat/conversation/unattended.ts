import { router } from '@/core/router'
import { onNetworkReturn } from '@/platform/network'
import { isOfOtherTab, isUnderWay, type OutboxEntry, patienceLeft } from '@/shared/outbox'
import { tellStranded } from '@/shared/talk/strandedWords'
import { awaitsNetwork, networkWaitLeft, takeDueRepeat } from '../repeats'
import { chatRoad, groupRoad, idOf, type Road } from '../roads'

type Standing = OutboxEntry['state'] | 'waiting'
const standingOf = (entry: OutboxEntry): Standing => (awaitsNetwork(entry) ? 'waiting' : entry.state)

/**
 * Whether words that nobody sees need their author. `before` is how they stood when this was asked last: a refusal that an
 * earlier app has heard was told then, but what had been promised to go out by itself may have waited for too long.
 */
export const isStranded = (entry: OutboxEntry, before: Standing | undefined): boolean => {
  const standing = standingOf(entry)
  if (!entry.text || before === standing) return false
  return standing === 'undelivered' || (standing === 'refused' && before !== undefined)
}

const tell = (road: Road, entry: OutboxEntry) =>
  tellStranded(entry, '有一条消息没有发出去', () => void router.show(...road.opens(idOf(entry))))

/**
 * What waits for the network in a chat that nobody has open goes out as well, one after the other as it was said. The next
 * opening reads what came of it; what didn't go out is told at once, on whatever page its author is.
 */
export function followUnattended(isOpen: (conversationKey: string) => boolean) {
  for (const road of [chatRoad, groupRoad]) {
    const { outbox, send } = road
    let known: ReadonlyMap<string, Standing> = new Map()
    let patience: ReturnType<typeof setTimeout> | undefined

    const follow = () => {
      const before = known
      const kept = outbox.state.get()
      known = new Map(kept.map((entry) => [entry.id, standingOf(entry)]))
      const unattended = kept.filter(({ place }) => !isOpen(place))
      for (const entry of unattended) {
        if (isStranded(entry, before.get(entry.id)))
          void isOfOtherTab(entry).then((isOther) => isOther || tell(road, entry))
      }
      for (const key of new Set(unattended.map(({ place }) => place))) {
        const due = takeDueRepeat(unattended.filter(({ place }) => place === key))
        if (due) outbox.send(due, (entry, { signal }) => send(entry, { signal, onDelivered() {} })).catch(() => {})
      }
      // an app that ended in the middle has left no line on which its answer could come
      clearTimeout(patience)
      const waits = unattended.map((entry) => (isUnderWay(entry) ? patienceLeft(entry) : networkWaitLeft(entry)))
      if (waits.some(Boolean)) patience = setTimeout(follow, Math.min(...waits.filter(Boolean)))
    }
    outbox.state.watch(follow)
    onNetworkReturn(follow)
    follow()
  }
}
