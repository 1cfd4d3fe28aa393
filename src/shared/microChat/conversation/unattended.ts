import { router } from '@/core/router'
import { onNetworkReturn } from '@/platform/network'
import { isOfOtherTab, isUnderWay, type OutboxEntry, patienceLeft } from '@/shared/outbox'
import { tellStranded } from '@/shared/talk/strandedWords'
import { awaitsNetwork, networkWaitLeft, takeDueRepeat } from '../repeats'
import { chatRoad, groupRoad, idOf, type Road } from '../roads'

type Standing = OutboxEntry['state'] | 'waiting'
const standingOf = (entry: OutboxEntry): Standing => (awaitsNetwork(entry) ? 'waiting' : entry.state)

/**
 * Whether to tell the user that a message has failed while its chat was closed. `before` is its last known state:
 * refusals from before a restart were already reported, but a message that was waiting for the network may have failed
 * since.
 */
export const isStranded = (entry: OutboxEntry, before: Standing | undefined): boolean => {
  const standing = standingOf(entry)
  if (!entry.text || before === standing) return false
  return standing === 'undelivered' || (standing === 'refused' && before !== undefined)
}

const tell = (road: Road, entry: OutboxEntry) =>
  tellStranded(entry, '有一条消息没有发出去', () => void router.show(...road.opens(idOf(entry))))

/**
 * Sends messages that were waiting for the network in closed chats, in the order in which they were written. The
 * answers are loaded when the chat is opened. Failures are reported at once, on any page.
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
      // for messages from before a restart nothing else calls this again
      clearTimeout(patience)
      const waits = unattended.map((entry) => (isUnderWay(entry) ? patienceLeft(entry) : networkWaitLeft(entry)))
      if (waits.some(Boolean)) patience = setTimeout(follow, Math.min(...waits.filter(Boolean)))
    }
    outbox.state.watch(follow)
    onNetworkReturn(follow)
    follow()
  }
}
