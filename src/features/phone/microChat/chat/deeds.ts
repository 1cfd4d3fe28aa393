import { haptic } from '@/platform/phone'
import { showEnergyShortageDialog } from '@/shared/energyShortage'
import { isRomanceActive } from '@/shared/microChat/records/romance'
import { giftKey } from '@/shared/microChat/sentMessages'
import { isRefusal } from '@/shared/outbox'
import { showToast, tellFailure } from '@/ui/feedback'
import { confirmInDialog } from '@/ui/sheets'
import { fetchPurchasedItems, giveItem, sendPoke, sendProposal } from './api'
import type { MicroChat } from './microChat'
import { chooseGift } from './view/GiftSheet'

/** What the user can do in a chat besides writing: poke the agent, propose to them, give them something. */

const isFree = ({ conversation }: MicroChat) => !conversation.state.get().isBusy

export async function poke(chat: MicroChat): Promise<void> {
  const { agentId, conversation, selection, header, view } = chat
  if (!isFree(chat) || selection.isOn()) return
  const { agentName, pokeText } = header.get()
  const content = `你戳了戳${agentName}${pokeText.trim() && `，并说${pokeText.trim()}`}`
  let isEnergyShort = false
  haptic('light')
  view().scrollToNewest()
  try {
    await conversation.act({
      messageType: 'POKE',
      key: 'poke',
      shown: { content, isSystemLike: true },
      async request(requestId, line) {
        const answer = await sendPoke(agentId, requestId, line)
        isEnergyShort = answer.isEnergyShort
        return answer.turn
      },
    })
    if (isEnergyShort && chat.page.alive)
      await showEnergyShortageDialog('戳一戳已发送；智能体回复需要 2 能量，本次不会触发回复。')
  } catch (error) {
    if (isRefusal(error)) tellFailure(error, '戳一戳失败，请稍后重试', showToast)
    else if (chat.page.alive) showToast('已经戳了戳对方，但回复获取失败，请稍后查看')
  }
}

/** Asks the agent to become a couple. If they are one already, it offers to show their relationship. */
export async function proposeRomance(chat: MicroChat): Promise<void> {
  const { agentId, conversation, header, view, openRomance, showRomance } = chat
  const { agentName, romance } = header.get()
  if (!isFree(chat)) return
  if (isRomanceActive(romance)) {
    const wantsToSee = await confirmInDialog({
      title: '已经是恋人了',
      message: `你和${agentName}已经缔结恋爱关系，不能再次发送恋爱邀请。`,
      no: '知道了',
      yes: '查看关系',
    })
    if (wantsToSee) await openRomance()
    return
  }
  const isSure = await confirmInDialog({
    title: '缔结恋爱关系',
    message: `向${agentName}发送一张恋爱邀请卡。对方会结合人设与最近聊天认真决定是否接受。`,
    no: '再想想',
    yes: '发送邀请',
  })
  if (!isSure || !chat.page.alive) return
  const title = '想和你缔结恋爱关系'
  view().scrollToNewest()
  try {
    await conversation.act({
      messageType: 'ROMANCE_REQUEST',
      key: 'romance',
      shown: { content: title, romance: { state: 'PENDING', title, reply: undefined } },
      async request(requestId, line) {
        const { turn, relation } = await sendProposal(agentId, requestId, line)
        if (relation) showRomance(relation)
        return turn.some(({ isMine }) => !isMine) ? turn : undefined
      },
    })
  } catch (error) {
    tellFailure(error, '恋爱邀请发送失败', showToast)
    void conversation.load()
  }
}

const choosing = new WeakSet<MicroChat>()

/** Gives the agent something that the user has bought in the phone's shop. */
export async function giveGift(chat: MicroChat): Promise<void> {
  if (!isFree(chat) || choosing.has(chat)) return
  choosing.add(chat)
  const { agentId, conversation, header, view } = chat
  const { agentName } = header.get()
  try {
    const items = await fetchPurchasedItems()
    if (!chat.page.alive) return
    if (items.length === 0) return showToast('还没有可赠送的已购商品')
    const gift = await chooseGift(agentId, agentName, items)
    // from here on the user can choose the next gift, even if the answer to this one takes long
    choosing.delete(chat)
    if (!gift || !chat.page.alive) return
    const { productId, note } = gift
    await conversation.act({
      messageType: 'STORE_GIFT',
      key: giftKey(productId, note),
      async request(requestId, { signal }) {
        await giveItem(productId, agentId, requestId, note, signal)
        return undefined
      },
    })
    gift.forgetNote()
    showToast(`礼物已送给${agentName}`)
    view().scrollToNewest()
  } catch (error) {
    tellFailure(error, '礼物赠送失败', showToast)
  } finally {
    choosing.delete(chat)
  }
}
