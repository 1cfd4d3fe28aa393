import { confirmInDialog } from '@/ui/sheets'
import { replacesTexts } from './formChanges'

/**
 * Call this before a form is saved. If another device has saved a text that was also changed here, the user decides
 * whether to replace it. The arguments are those of `joinChanges`.
 */
export const mayReplaceTexts = async <T extends object>(base: T, ours: T, theirs: T, sent?: T): Promise<boolean> =>
  !replacesTexts(base, ours, theirs, sent) ||
  confirmInDialog({
    title: '同一处内容在别处也改过',
    message: '现在保存，会用这里写的替换别处后来保存的，替换后找不回来。',
    yes: '替换并保存',
    yesTestId: 'replace-texts-yes',
    destructive: true,
  })
