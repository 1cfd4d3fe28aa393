import { uploadImage } from '@/core/media/upload'
import { haptic } from '@/platform/phone'
import { isRomanceActive } from '@/shared/microChat/records/romance'
import { showToast } from '@/ui/feedback'
import { cropImage } from '@/ui/media/cropImage'
import { pickImage } from '@/ui/media/pickImage'
import { showActionSheet } from '@/ui/sheets'
import { clearUserAvatar, saveCoupleAvatars, saveUserAvatar } from './api'
import { nameOf } from './friendChat'
import type { FriendSettings } from './friendSettings'
import { chooseAvatarAction } from './sheets/UserAvatarSheet'

/** The pictures that the two wear in their chat alone. */

const isWorking = ({ state }: FriendSettings, kind: 'userAvatar' | 'coupleAvatar') => state.get().working.includes(kind)

async function chooseAvatar({ page }: FriendSettings, title: string): Promise<File | undefined> {
  const picked = await pickImage('gallery', { quality: 88 })
  if (!picked || !page.alive) return undefined
  const picture = await cropImage(picked, { title, ratios: [1], maxWidth: 800, maxHeight: 800, quality: 90 })
  return page.alive ? picture : undefined
}

export async function changeUserAvatar(settings: FriendSettings): Promise<void> {
  if (isWorking(settings, 'userAvatar')) return
  haptic('selection')
  const action = await chooseAvatarAction(settings.state.get().chat.userAvatarUrl)
  if (action === 'reset') {
    const reset = async () => {
      await clearUserAvatar(settings.agentId)
      settings.change({ userAvatarUrl: undefined })
      showToast('已恢复账号头像')
    }
    await settings.work('userAvatar', reset, '恢复账号头像失败')
  }
  if (action === 'choose') {
    const replace = async () => {
      const picture = await chooseAvatar(settings, '裁剪专属头像')
      if (!picture) return
      const address = await uploadImage(picture, { refusal: '头像上传失败' })
      settings.change({ userAvatarUrl: await saveUserAvatar(settings.agentId, address) })
      showToast('专属头像已更新')
    }
    await settings.work('userAvatar', replace, '专属头像更新失败')
  }
}

export async function changeCoupleAvatar(settings: FriendSettings): Promise<void> {
  const { chat } = settings.state.get()
  if (!isRomanceActive(chat.romance) || isWorking(settings, 'coupleAvatar')) return
  const side = await showActionSheet<'userAvatarUrl' | 'agentAvatarUrl'>({
    actions: [
      { label: '更换我的情侣头像', value: 'userAvatarUrl', icon: 'person_outline' },
      { label: `更换${nameOf(chat)}的情侣头像`, value: 'agentAvatarUrl', icon: 'favorite_border' },
    ],
  })
  if (!side) return
  const replace = async () => {
    const picture = await chooseAvatar(settings, '裁剪情侣头像')
    if (!picture) return
    const address = await uploadImage(picture)
    const { userAvatarUrl, agentAvatarUrl } = settings.state.get().chat.romance
    const avatars = { userAvatarUrl, agentAvatarUrl, [side]: address }
    settings.change({ romance: await saveCoupleAvatars(settings.agentId, avatars) })
    showToast('情侣头像已更新')
  }
  await settings.work('coupleAvatar', replace, '情侣头像更新失败')
}
