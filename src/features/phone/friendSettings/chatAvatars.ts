/*
 * Lets the user change the avatars worn in one chat: their own for this friend, or either side of
 * a couple's. Both flows ask first and then run the rest through `settings.work`, which is given
 * the kind of work and a failure text. A new picture is picked, cropped to a square, uploaded and
 * saved under its address, and only then does the shown chat change. Backing out at any question
 * leaves everything as it was.
 */
import { uploadImage } from '@/core/media/upload'
import { haptic } from '@/platform/phone'
import { isRomanceActive } from '@/shared/microChat/records/romance'
import { showToast } from '@/ui/feedback'
import { cropImage } from '@/ui/media/cropImage'
import { pickImage } from '@/ui/media/pickImage'
import { showActionSheet } from '@/ui/sheets'
import { clearUserAvatar, saveCoupleAvatars, saveUserAvatar } from './api'
import { type FriendChat, nameOf } from './friendChat'
import type { FriendSettings } from './friendSettings'
import { chooseAvatarAction } from './sheets/UserAvatarSheet'

/**
 * The kinds are separate, so a running change of the couple avatar doesn't block a change of the
 * user's own.
 */
const isWorking = ({ state }: FriendSettings, kind: 'userAvatar' | 'coupleAvatar') => state.get().working.includes(kind)

async function chooseAvatar({ page }: FriendSettings, title: string): Promise<File | undefined> {
  const picked = await pickImage('gallery', { quality: 88 })
  // The gallery can stay open for long. If the page has gone by then, no crop screen should appear
  // over whatever came after it.
  if (!picked || !page.alive) return undefined
  const picture = await cropImage(picked, { title, ratios: [1], maxWidth: 800, maxHeight: 800, quality: 90 })
  // Checked again because cropping waits for the user too. Callers treat undefined as a quiet end,
  // not as an error.
  return page.alive ? picture : undefined
}

export async function changeUserAvatar(settings: FriendSettings): Promise<void> {
  // Stops a second tap before the sheet opens, while an earlier change is still running.
  if (isWorking(settings, 'userAvatar')) return
  haptic('selection')
  const action = await chooseAvatarAction(settings.state.get().chat.userAvatarUrl)
  if (action === 'reset') {
    const reset = async () => {
      await clearUserAvatar(settings.agentId)
      // Undefined stands for the account's avatar, so the chat falls back to it without loading
      // again.
      settings.change({ userAvatarUrl: undefined })
      showToast('已恢复账号头像')
    }
    await settings.work('userAvatar', reset, '恢复账号头像失败')
  }
  if (action === 'choose') {
    const replace = async () => {
      const picture = await chooseAvatar(settings, '裁剪专属头像')
      // Ends the work without a message, as nothing was uploaded or saved.
      if (!picture) return
      const address = await uploadImage(picture, { refusal: '头像上传失败' })
      settings.change({ userAvatarUrl: await saveUserAvatar(settings.agentId, address) })
      showToast('专属头像已更新')
    }
    await settings.work('userAvatar', replace, '专属头像更新失败')
  }
}

interface CoupleChoice {
  /**
   * The names are those of the fields in the romance record, which lets `changeCoupleAvatar` use
   * the side directly as a key.
   */
  readonly side: 'userAvatarUrl' | 'agentAvatarUrl'
  readonly takesOff?: boolean
}

function chooseCoupleAction(chat: FriendChat): Promise<CoupleChoice | undefined> {
  const { userAvatarUrl, agentAvatarUrl } = chat.romance
  const name = nameOf(chat)
  // Offered below only for a side that has a couple avatar, so there is always something to take
  // off.
  const takeOff = (whose: string, side: CoupleChoice['side']) =>
    ({ label: `取下${whose}的情侣头像`, value: { side, takesOff: true }, icon: 'restart_alt' }) as const
  return showActionSheet<CoupleChoice>({
    actions: [
      { label: '更换我的情侣头像', value: { side: 'userAvatarUrl' }, icon: 'person_outline' },
      { label: `更换${name}的情侣头像`, value: { side: 'agentAvatarUrl' }, icon: 'favorite_border' },
      ...(userAvatarUrl ? [takeOff('我', 'userAvatarUrl')] : []),
      ...(agentAvatarUrl ? [takeOff(name, 'agentAvatarUrl')] : []),
    ],
  })
}

export async function changeCoupleAvatar(settings: FriendSettings): Promise<void> {
  const { chat } = settings.state.get()
  // Couple avatars show only in an active romance, so nothing is asked without one.
  if (!isRomanceActive(chat.romance) || isWorking(settings, 'coupleAvatar')) return
  const choice = await chooseCoupleAction(chat)
  if (!choice) return
  const save = async (address: string | undefined) => {
    // the service sets both pictures, so this also sends the other one, which may have been changed in another tab
    await settings.renew()
    // Read after `renew`, not from `chat` above, which dates from before the question and the
    // upload.
    const { userAvatarUrl, agentAvatarUrl } = settings.state.get().chat.romance
    // The chosen side comes last and so overrides the copied one. With the user's avatar A, the
    // agent's B and the user's side taken off, this gives undefined and B; A is removed and B is
    // sent again unchanged.
    const avatars = { userAvatarUrl, agentAvatarUrl, [choice.side]: address }
    settings.change({ romance: await saveCoupleAvatars(settings.agentId, avatars) })
    showToast(choice.takesOff ? '已取下情侣头像' : '情侣头像已更新')
  }
  const replace = async () => {
    const picture = await chooseAvatar(settings, '裁剪情侣头像')
    if (picture) await save(await uploadImage(picture))
  }
  // Taking off skips the picking and goes straight to saving with no address.
  await settings.work('coupleAvatar', () => (choice.takesOff ? save(undefined) : replace()), '情侣头像更新失败')
}
