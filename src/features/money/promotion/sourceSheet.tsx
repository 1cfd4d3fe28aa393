/*
 * Asks in a bottom sheet whether the screenshot comes from the camera or the gallery. A tap closes
 * the sheet with the chosen source, and that value becomes the result of the promise.
 */
import { Tappable } from '@/ui/buttons'
import { IconTile } from '@/ui/IconTile'
import type { ImageSource } from '@/ui/media/pickImage'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import styles from './sourceSheet.module.css'

/**
 * `as const` keeps the sources as literal types, so that `close` accepts them as an `ImageSource`.
 * A further source needs just another entry here.
 */
const SOURCES = [
  { source: 'camera', icon: 'photo_camera', color: 'var(--accent-light)', title: '拍照', text: '使用相机拍摄' },
  { source: 'gallery', icon: 'photo_library', color: '#67b7f7', title: '从相册选取', text: '从本地相册中选取' },
] as const

/** Returns undefined if the user cancels. */
export const askScreenshotSource = (): Promise<ImageSource | undefined> =>
  showAppSheet<ImageSource>(({ close }) => (
    <AppBottomSheet floating title="选择图片来源" padding="4px 16px 12px">
      {SOURCES.map(({ source, icon, color, title, text }) => (
        <Tappable key={source} className={styles.source} onTap={() => close(source)}>
          <IconTile icon={icon} color={color} size={42} />
          <span>
            <strong>{title}</strong>
            <small>{text}</small>
          </span>
        </Tappable>
      ))}
    </AppBottomSheet>
  ))
