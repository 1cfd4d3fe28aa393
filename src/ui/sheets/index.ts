export { AppBottomSheet, type AppBottomSheetProps } from './AppBottomSheet'
export { AppDialog, type AppDialogProps, askInDialog, type DialogAction } from './AppDialog'
export { type ConfirmSheetProps, showConfirmSheet } from './ConfirmSheet'
export { type Opened, type SheetOptions, showAppDialog, showAppSheet } from './open'
