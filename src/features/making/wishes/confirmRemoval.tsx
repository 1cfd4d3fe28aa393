/*
 * Asks before a wish is removed, with its title as the message.
 */
import { showConfirmSheet } from '@/ui/sheets'
import type { FeatureWish } from './wish'

export const confirmRemoval = ({ title }: FeatureWish): Promise<boolean> =>
  showConfirmSheet({
    title: '移除这条愿望？',
    message: title,
    confirmLabel: '确认移除',
    cancelLabel: '保留',
  })
