import { confirmInDialog } from '@/ui/sheets'

/** Asks whether to leave without what the user has just chosen. `button` is the one that would take it over. */
export const confirmLeaving = (button: string) =>
  confirmInDialog({
    title: '放弃这次的选择？',
    message: `点「${button}」才会用上现在选好的。`,
    yes: '放弃',
    destructive: true,
  })
