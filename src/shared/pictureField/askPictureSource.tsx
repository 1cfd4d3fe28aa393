/*
 * Asks in a bottom sheet where a picture should come from. The rows are built from one constant
 * table, and a tap closes the sheet with the row's source, which becomes the result of the
 * promise. The cancel button closes it without a value, so callers must treat undefined as no
 * choice.
 */
import type { CSSProperties } from 'react'
import { SecondaryButton, Tappable } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import { IconTile } from '@/ui/IconTile'
import type { ImageSource } from '@/ui/media/pickImage'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import styles from './askPictureSource.module.css'

interface Source {
  readonly source: ImageSource
  readonly icon: IconName
  /**
   * Used twice in a row: for the icon tile, and as the CSS variable `--tile` for the row's styles.
   */
  readonly color: string
  readonly title: string
  readonly hint: string
}

/**
 * The order here is the order on the screen. `source` is also the React key, so it must be unique.
 */
const SOURCES: readonly Source[] = [
  { source: 'gallery', icon: 'photo_library', color: '#07c160', title: '从相册选择', hint: '选择已有图片' },
  { source: 'camera', icon: 'photo_camera', color: '#8b5cf6', title: '拍照', hint: '拍摄一张新图片' },
]

interface PictureSourceWords {
  /** What the picture is for. */
  readonly title?: string
  /**
   * Replaces the hint of the gallery row. An empty text replaces it too, because only a missing
   * one falls back to the default.
   */
  readonly gallery?: string
}

/** Like `askImageSource`, but in the style of the simulated phone, with a description of each source. */
export const askPictureSource = ({ title, gallery }: PictureSourceWords): Promise<ImageSource | undefined> =>
  showAppSheet<ImageSource>(
    ({ close }) => (
      <AppBottomSheet floating title={title} padding="0 12px 12px">
        <div className={styles.sources}>
          {SOURCES.map(({ source, icon, color, title: name, hint }) => (
            <Tappable
              key={source}
              className={styles.source}
              style={{ '--tile': color } as CSSProperties}
              onTap={() => close(source)}
            >
              <IconTile icon={icon} color={color} />
              <span>
                <b>{name}</b>
                {source === 'gallery' ? (gallery ?? hint) : hint}
              </span>
              <Icon name="chevron_right" size={20} />
            </Tappable>
          ))}
          <SecondaryButton label="取消" height={46} onTap={() => close()} />
        </div>
      </AppBottomSheet>
    ),
    { barrier: 0.22 },
  )
