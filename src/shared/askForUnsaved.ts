import { confirmInDialog } from '@/ui/sheets'

/** Asks which text to use after a change on another device. Returns true for the unsaved one on this device. */
export const askForUnsaved = (title: string): Promise<boolean> =>
  confirmInDialog({
    title,
    message: '这台设备上还有没保存的内容，要用哪一份？',
    dismissible: false,
    no: '用已保存的',
    yes: '用没保存的',
  })
