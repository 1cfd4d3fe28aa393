import { router } from '@/core/router'
import { showIconNotice } from '@/ui/sheets'

/**
 * Tells the user that voice time is used up, and offers to open the store. Resolves to true when the user has returned
 * from there.
 */
export async function showVoiceTimeDialog(message = '购买语音卡后即可继续通话。'): Promise<boolean> {
  const wantsMore = await showIconNotice({
    icon: 'headset_mic',
    accent: '#16b8a6',
    title: '语音时长不足',
    message,
    actionLabel: '前往商店',
    testId: 'voice-time-short',
  })
  if (wantsMore) await router.push('/store')
  return wantsMore === true
}
