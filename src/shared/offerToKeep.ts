import { showSnack } from '@/ui/feedback'

/** For a "取消" that discards typed text: it is beside the button that saves, so the user can still keep the text. */
export const offerToKeep = (keep: () => void) =>
  showSnack('刚才写的内容没有保存', { seconds: 8, action: { label: '留着', onTap: keep } })
