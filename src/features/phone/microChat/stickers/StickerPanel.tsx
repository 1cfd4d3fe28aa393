/*
 * Shows a row of tabs and a grid that watch the same sticker library. A tap on a tab calls the
 * library's select, which changes the shared state and with it the grid. Taps in the grid go to
 * onSend, while favorites and deletions go back to the library, which then loads its lists again.
 */
import { apiErrorTextOr } from '@/core/api'
import { useHolder } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import type { Sticker } from '@/shared/microChat/records/sticker'
import { Icon, type IconName } from '@/ui/Icon'
import { EmptyStateView, LoadErrorView, LoadingView } from '@/ui/states'
import { coverStickerOf, isOwnSticker, type StickerPack } from './records'
import { StickerCell } from './StickerCell'
import styles from './StickerPanel.module.css'
import { StickerPicture } from './StickerPicture'
import { createStickerLibrary, type StickerLibrary, stickersOf, tabOfPack } from './stickerLibrary'
import { chooseStickerAction } from './stickerSheet'

interface StickerPanelProps {
  /**
   * Resolves after the agent's reply. Only then does the sticker move to the front of the recent ones: by now the panel
   * is closed, so nothing moves under the user's finger.
   */
  onSend: (sticker: Sticker) => Promise<void>
}

/** The panel below a chat's input, where a tap on a sticker sends it. */
export function StickerPanel({ onSend }: StickerPanelProps) {
  // The load isn't awaited: the panel appears at once, and the grid shows the loading view until
  // the library has its home record.
  const panel = usePageHolder((page) => {
    const made = createStickerLibrary(page)
    void made.load()
    return made
  })
  // noteSent waits for onSend to resolve, so a send that rejects leaves the recent stickers as
  // they were.
  return (
    <div className={styles.panel} data-testid="sticker-panel">
      <Tabs panel={panel} />
      <div className={styles.body}>
        <Stickers panel={panel} onSend={(sticker) => void onSend(sticker).then(() => panel.noteSent(sticker))} />
      </div>
    </div>
  )
}

function Tabs({ panel }: { panel: StickerLibrary }) {
  const { home, tab } = useHolder(panel.state)
  // The keys must be the ones that stickersOf compares with. It would take another key for a
  // pack's and cut off the first characters as the prefix.
  const own = (key: string, label: string, icon: IconName) => (
    <Tab label={label} isOpen={tab === key} onTap={() => panel.select(key)}>
      <Icon name={icon} size={23} />
    </Tab>
  )
  // The packs' tabs appear once home is loaded. Until then there are only the three fixed tabs and
  // the add button.
  return (
    <div className={styles.tabs}>
      {own('recent', '最近', 'schedule')}
      {own('favorite', '收藏', 'star_border')}
      {home?.packs.map((pack) => (
        <Tab
          key={pack.id}
          label={pack.name}
          isOpen={tab === tabOfPack(pack.id)}
          onTap={() => panel.select(tabOfPack(pack.id))}
        >
          <PackCover pack={pack} />
        </Tab>
      ))}
      {own('mine', '我的', 'person_outline')}
      <Tab label="添加" onTap={() => void panel.add()}>
        <Icon name="add" size={23} />
      </Tab>
    </div>
  )
}

interface TabProps {
  label: string
  /**
   * Left out for the add button, which opens a page and not a tab. React then omits aria-pressed,
   * so it isn't announced as a toggle.
   */
  isOpen?: boolean
  onTap: () => void
  children: React.ReactNode
}

const Tab = ({ label, isOpen, onTap, children }: TabProps) => (
  <button type="button" className={styles.tab} title={label} aria-label={label} aria-pressed={isOpen} onClick={onTap}>
    {children}
  </button>
)

function PackCover({ pack: { id, name, coverUrl } }: { pack: StickerPack }) {
  const cover = coverStickerOf(id)
  // Array.from splits by code points, so a name like "😀猫" gives "😀" and not half of a surrogate
  // pair. An empty name gives "表".
  if (!cover && !coverUrl) return <b className={styles.letter}>{Array.from(name)[0] ?? '表'}</b>
  return (
    <span className={styles.cover}>
      <StickerPicture id={cover ?? ''} src={coverUrl ?? ''} name="" fit="cover" />
    </span>
  )
}

function Stickers({ panel, onSend }: { panel: StickerLibrary; onSend: (sticker: Sticker) => void }) {
  const state = useHolder(panel.state)
  const stickers = stickersOf(state)
  // The library sets the error only while it has no home record, so this view doesn't replace
  // stickers that were already loaded. A retry clears the error first, which brings back the
  // loading view.
  if (state.error)
    return <LoadErrorView compact message={apiErrorTextOr(state.error, '表情加载失败，请重试')} onRetry={panel.load} />
  if (!stickers) return <LoadingView />
  // An empty list differs from undefined: it also stands for a pack whose loading failed, so the
  // grid doesn't wait forever.
  if (stickers.length === 0)
    return (
      <EmptyStateView
        compact
        icon="emoji_emotions"
        title={state.tab === 'mine' ? '还没有自定义表情，点击上方 + 添加' : '这里还没有表情'}
      />
    )
  const openMenu = async (sticker: Sticker) => {
    // Stickers of others have just one possible action, so a long press toggles the favorite
    // without a sheet. A sheet closed without a choice matches neither line below.
    const choice = isOwnSticker(sticker) ? await chooseStickerAction(sticker) : 'favorite'
    if (choice === 'favorite') await panel.toggleFavorite(sticker)
    // remove asks for confirmation itself, so this way and the cell's delete button are both
    // covered.
    if (choice === 'delete') await panel.remove(sticker)
  }
  return (
    <div className={styles.grid}>
      {stickers.map((sticker) => (
        <StickerCell
          key={sticker.id}
          sticker={sticker}
          onTap={() => onSend(sticker)}
          onRest={() => void openMenu(sticker)}
          onDelete={isOwnSticker(sticker) ? () => void panel.remove(sticker) : undefined}
        />
      ))}
    </div>
  )
}
