import { askInDialog } from '@/ui/sheets'

/** Something was changed elsewhere while words for it lay unsaved on this device: true when these are wanted. */
export const askForUnsaved = async (title: string): Promise<boolean> =>
  (await askInDialog<boolean>({
    title,
    message: '这台设备上还留着上次没保存的内容，要用哪一份？',
    dismissible: false,
    actions: [
      { label: '用已保存的', value: false, quiet: true },
      { label: '用没保存的', value: true },
    ],
  })) === true
