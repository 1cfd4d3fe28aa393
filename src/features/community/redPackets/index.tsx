import type { CommentRedPacket } from '@/shared/comments/redPacket'
import { energyOverview } from '@/shared/energy'
import { fillIn } from '@/shared/keptForm'
import { showSnack } from '@/ui/feedback'
import { showAppDialog, showAppSheet } from '@/ui/sheets'
import { AuthorRedPacketDialog } from './AuthorRedPacketDialog'
import { fetchRedPacket } from './api'
import { RedPacketSheet } from './RedPacketSheet'
import { createRedPacketForm, EMPTY_PACKET } from './redPacketForm'
import { createRedPacketOpening } from './redPacketOpening'
import { isRedPacketFinished } from './redPacketWords'

export { AuthorRedPacketCard } from './AuthorRedPacketCard'

export type RedPacketOutcome =
  /** The author has closed the comments. */
  | 'closed'
  /** The red packet may have changed and should be loaded again. */
  | 'changed'
  | CommentRedPacket
  | undefined

/** Lets an author give away coins in the comments of an agent. */
export async function offerRedPacket(agentId: string): Promise<RedPacketOutcome> {
  await energyOverview.refresh()
  const { value, error } = energyOverview.state.get()
  const balance = error ? undefined : value?.accountBalance
  let outcome: RedPacketOutcome
  await fillIn(`redPacket:${agentId}`, EMPTY_PACKET, async ({ state, restored }) => {
    const form = createRedPacketForm(agentId, balance, state)
    await showAppSheet(({ close }) => <RedPacketSheet form={form} restored={restored} onClose={close} />)
    const { sending } = form.state.get()
    const isSent = await form.outcome()
    const told = isSent ? '红包已发出' : form.state.get().errorText
    // the sheet was closed before the answer arrived, so the user hasn't seen the outcome
    if (sending && told) showSnack(told)
    if (isSent !== undefined) outcome = 'changed'
    if (form.isClosed() && !isSent) outcome = 'closed'
    return isSent || undefined
  })
  return outcome
}

/** Shows a red packet, in which the user can take a share or see who has one. */
export async function openRedPacket(
  packet: CommentRedPacket,
  { userId, authorName }: { userId: string; authorName: string },
): Promise<RedPacketOutcome> {
  const isOwn = userId !== '' && userId === packet.authorId
  const isKnownOld = isRedPacketFinished(packet) || packet.grabbed || isOwn
  const newest = isKnownOld ? await fetchRedPacket(packet.id).catch(() => packet) : packet
  const opening = createRedPacketOpening(newest)
  const shown = await showAppDialog<CommentRedPacket>(
    ({ close }) => <AuthorRedPacketDialog opening={opening} authorName={authorName} isOwn={isOwn} onClose={close} />,
    { barrier: 0.7, width: 320 },
  )
  await opening.outcome()
  if (opening.isClosed()) return 'closed'
  if (!shown) return opening.outcome() || isKnownOld ? 'changed' : undefined
  return isRedPacketFinished(shown) ? 'changed' : shown
}
