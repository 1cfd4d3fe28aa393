import { confirmInDialog } from '@/ui/sheets'

/** Something was changed elsewhere while words for it lay unsaved on this device: true when these are wanted. */
export const askForUnsaved = (title: string): Promise<boolean> =>
  confirmInDialog({
    title,
    message: '这台设备上还有没保存的内容，要用哪一份？',
    dismissible: false,
    no: '用已保存的',
    yes: '用没保存的',
  })
