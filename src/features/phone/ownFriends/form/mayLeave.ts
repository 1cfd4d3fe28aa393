import { mustWaitForSending } from '@/ui/feedback'
import { askInDialog } from '@/ui/sheets'
import type { FriendAgentForm } from './friendAgentForm'

const wantsToLeave = () =>
  askInDialog<boolean>({
    title: '图片还在上传',
    message: '现在离开，文字会留着，新选的图片需要重新选择。',
    actions: [
      { label: '离开', value: true, quiet: true },
      { label: '继续等待', value: false },
    ],
  })

/**
 * The user can't leave while the form is being sent, because after returning they would send it again. But they can
 * leave while its pictures are being uploaded, which can take minutes in a bad network.
 */
export async function mayLeave(form: FriendAgentForm, isSending: () => boolean): Promise<boolean> {
  if (isSending() && form.isUploading() && !(await wantsToLeave())) return false
  // the upload may have ended meanwhile
  return form.isUploading() || !mustWaitForSending(isSending())
}
