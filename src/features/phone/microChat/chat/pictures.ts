import { asJsonObject, textOf } from '@/core/json'
import { dropFiles } from '@/shared/keptFiles'
import { fetchChatTurn } from '@/shared/microChat/api'
import { chatRoad } from '@/shared/microChat/roads'
import { requestIdOf } from '@/shared/microChat/sentMessages'
import type { OutboxEntry } from '@/shared/outbox'
import { showToast, tellFailure } from '@/ui/feedback'
import { pickImage, shrinkPicture } from '@/ui/media/pickImage'
import { discardPicture, readSharedPicture, uploadChatPicture } from './api'
import type { MicroChat } from './microChat'
import { keepPicture, notePictureAddress } from './sentPictures'

const LIMITS = { maxWidth: 1600, maxHeight: 1600, quality: 78 }

/** Uploaded pictures that may not be part of a message, by outbox entry. */
const uploads = new Map<string, { readonly agentId: string; readonly imageUrl: string }>()

/** Deletes an uploaded picture from the service if its message was never sent. If this isn't certain, it stays. */
async function tidyUp(entry: OutboxEntry) {
  const upload = uploads.get(entry.id)
  if (!upload) return
  uploads.delete(entry.id)
  const { agentId, imageUrl } = upload
  try {
    const turn = entry.state === 'refused' ? [] : await fetchChatTurn(agentId, requestIdOf(entry))
    if (turn.length === 0) await discardPicture(imageUrl)
  } catch (error) {
    console.debug('未发送的图片清理失败:', error)
  }
}

const nameOf = ({ details: { shown } }: OutboxEntry) => textOf(asJsonObject(asJsonObject(shown)?.image)?.imageUrl)
let kept = chatRoad.outbox.state.get()

chatRoad.outbox.state.watch((entries) => {
  for (const entry of kept) if (!entries.some(({ id }) => id === entry.id)) dropFiles(nameOf(entry))
  kept = entries
  for (const entry of entries) if (entry.state === 'refused' || entry.state === 'undelivered') void tidyUp(entry)
})

async function send({ agentId, conversation, view }: MicroChat, file: File) {
  const name = keepPicture(file)
  view().scrollToNewest()
  await conversation.sendPicture(name, async ({ id }) => {
    const imageUrl = await uploadChatPicture(file)
    uploads.set(id, { agentId, imageUrl })
    notePictureAddress(name, imageUrl)
    return imageUrl
  })
}

const picking = new WeakSet<MicroChat>()

/** Lets the user choose a picture and sends it. */
export async function sendPicture(chat: MicroChat): Promise<void> {
  if (chat.conversation.state.get().isBusy || picking.has(chat)) return
  picking.add(chat)
  try {
    const file = await pickImage('gallery', LIMITS)
    if (file && chat.page.alive) void send(chat, file)
  } catch (error) {
    console.debug('选择图片失败:', error)
    if (chat.page.alive) tellFailure(error, '图片选择失败，请检查相册权限后重试', showToast)
  } finally {
    picking.delete(chat)
  }
}

/** Sends a picture that the user has shared from another app. */
export async function sendSharedPicture(chat: MicroChat, address: string): Promise<void> {
  try {
    await send(chat, await shrinkPicture(await readSharedPicture(address), LIMITS))
  } catch (error) {
    console.debug('读取分享的图片失败:', error)
    tellFailure(error, '图片读取失败，请重新分享', showToast)
  }
}
