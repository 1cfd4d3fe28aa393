/*
 * Shows the preview of the desktop, the preset wallpapers and the actions for the user's own
 * picture. The selection comes from the shared `wallpaper` holder, and taps go to the controls of
 * the page, which change it. The preview and the tiles are drawn from the same selection and the
 * same classic flag, so they follow each change together. An overlay with a spinner covers the
 * time until the selection is loaded and while the controls are busy.
 */
import { useEffect, useRef } from 'react'
import { useHolder } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import { Spinner } from '@/ui/Spinner'
import { centreSideways } from '@/ui/scroll/centreSideways'
import { appearance } from '../appearance'
import { PhoneWallpaperView } from '../wallpaper/PhoneWallpaperView'
import { DEFAULT_WALLPAPER, type WallpaperSelection, wallpaper } from '../wallpaper/wallpaper'
import { sourcesOf } from '../wallpaper/wallpaperPictures'
import { type WallpaperPreset, wallpaperPresets } from '../wallpaper/wallpaperScenes'
import { DesktopPreview } from './DesktopPreview'
import { SettingsCheckMark, SettingsRow, SettingsSection } from './SettingsPieces'
import styles from './WallpaperSections.module.css'
import { createWallpaperControls } from './wallpaperControls'

/**
 * `Object.keys` keeps the order of the definition, so the tiles appear as listed in
 * `wallpaperPresets`. The cast is needed because it returns plain strings.
 */
const PRESETS = Object.keys(wallpaperPresets) as WallpaperPreset[]

/** A preview of the desktop, and the settings for its wallpaper. */
export function WallpaperSections() {
  const controls = usePageHolder(createWallpaperControls)
  const isBusy = useHolder(controls.isBusy)
  const { value } = useHolder(wallpaper.state)
  // Gives the preview and the tiles something to draw before loading ends. The overlay depends on
  // `value` and not on this, so the default isn't taken for the user's choice.
  const selection = value ?? DEFAULT_WALLPAPER
  // Counts as the current desktop until the appearance is loaded.
  const isClassic = useHolder(appearance.state).value?.isClassic ?? false
  // Decides about the tile of the custom preset and the row to delete the picture. It doesn't look
  // at the preset, so a picture stays available while another wallpaper is selected.
  const hasPicture = selection.picture !== undefined
  // The effect below finds the selected tile in here by `aria-pressed`, so the tiles have to keep
  // that attribute. It runs after the DOM is updated, when the tile of a new picture already
  // exists.
  const tiles = useRef<HTMLDivElement>(null)
  // the tile of a new picture is the last one, so it may be out of view
  // biome-ignore lint/correctness/useExhaustiveDependencies: the selected tile changes with the preset
  useEffect(
    () => centreSideways(tiles.current, tiles.current?.querySelector('[aria-pressed=true]')),
    [selection.preset],
  )
  return (
    <>
      <SettingsSection title="桌面预览">
        <div className={styles.preview}>
          <DesktopPreview selection={selection} isClassic={isClassic} />
        </div>
      </SettingsSection>
      <SettingsSection title="预设壁纸">
        <div ref={tiles} className={styles.tiles}>
          {PRESETS.filter((preset) => preset !== 'custom' || hasPicture).map((preset) => (
            <WallpaperTile
              key={preset}
              selection={{ ...selection, preset }}
              isClassic={isClassic}
              isSelected={preset === selection.preset}
              onTap={() => void controls.choose(preset)}
            />
          ))}
        </div>
      </SettingsSection>
      <SettingsSection title="自定义壁纸">
        <SettingsRow
          icon="photo_library"
          tile={['#5ac8fa', '#1e8fe0']}
          title="从相册选择"
          subtitle="9:16 · 本机保存"
          onTap={() => void controls.pick()}
        />
        <SettingsRow
          icon="restart_alt"
          tile={['#b7b7be', '#6a6a72']}
          title="恢复默认壁纸"
          onTap={() => void controls.restore()}
        />
        {hasPicture && (
          <SettingsRow
            icon="delete"
            tile={['#ff7a70', '#ff3b30']}
            title="删除自定义壁纸"
            subtitle={selection.preset === 'custom' ? '删除后切回流光' : undefined}
            danger
            end={null}
            onTap={() => void controls.remove()}
            testId="delete-custom-wallpaper-action"
          />
        )}
      </SettingsSection>
      {(isBusy || !value) && (
        <div className={styles.overlay}>
          <span>
            <Spinner size={26} color="var(--settings-subtitle)" />
          </span>
        </div>
      )}
    </>
  )
}

interface WallpaperTileProps {
  /**
   * The user's selection with the preset replaced by that of the tile. The picture stays in it,
   * which the custom tile needs to show it.
   */
  selection: WallpaperSelection
  isClassic: boolean
  isSelected: boolean
  onTap: () => void
}

/**
 * Draws the wallpaper with the same component as the large preview, so a sample also changes with
 * the classic desktop.
 */
const WallpaperTile = ({ selection, isClassic, isSelected, onTap }: WallpaperTileProps) => (
  <button type="button" className={styles.tile} aria-pressed={isSelected} onClick={onTap}>
    <span className={styles.sample}>
      <span>
        <PhoneWallpaperView sources={sourcesOf(selection, isClassic)} />
      </span>
      {isSelected && (
        <span className={styles.mark}>
          <SettingsCheckMark size={11} strokeWidth={3} />
        </span>
      )}
    </span>
    {wallpaperPresets[selection.preset]}
  </button>
)
