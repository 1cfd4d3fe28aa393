/*
 * Draws the bar above the story, with a back button, the title with save name and progress, and
 * the actions on the right. Those actions depend on the selection: while lines are selected, one
 * button that clears it replaces all four. Without a loaded save only the back button and a
 * general title remain, plus the clear button if something is selected. Sheets are opened from
 * here but hold their own content.
 */
import { useHolder } from '@/core/holders'
import { router } from '@/core/router'
import { IconButton } from '@/ui/buttons'
import type { IconName } from '@/ui/Icon'
import { RoundBackButton } from '@/ui/RoundBackButton'
import { progressLabel } from '../labels'
import type { StoryPlay } from '../storyPlay'
import styles from './StoryTopBar.module.css'
import { openCast, openNotes } from './sheets/castAndNotes'
import { openStoryMenu } from './sheets/StoryMenuSheet'

interface StoryTopBarButtonProps {
  label: string
  icon: IconName
  onTap?: () => void
  badge?: string
  testId?: string
}

/**
 * The badge is taken out before the other props are spread, since IconButton gets only what it
 * draws itself. Without a badge text no badge element is created.
 */
const StoryTopBarButton = ({ badge, ...button }: StoryTopBarButtonProps) => (
  <span className={styles.button}>
    <IconButton {...button} size={22} />
    {badge && <b className={styles.badge}>{badge}</b>}
  </span>
)

/** The progress of the story, and buttons for its saves, characters, notes and menu. */
export function StoryTopBar({ play }: { play: StoryPlay }) {
  const save = useHolder(play.state, (state) => state.save)
  const progress = useHolder(play.state, (state) => state.progress)
  const sending = useHolder(play.state, (state) => state.sending)
  // Reduced to a yes or no, because the bar looks the same for one selected line as for five.
  const isChoosing = useHolder(play.selection.ids, (ids) => ids.size > 0)
  // The number of saves appears as a badge from two on: a count of 1 gives none, a count of 2
  // gives "2". While a turn is being sent, the saves button has no action. The notes sheet
  // resolves to whether the user asked for the saves, and these are opened only after it has
  // closed.
  return (
    <header className={styles.bar}>
      <RoundBackButton onTap={() => void router.back()} />
      <div className={styles.words}>
        <h1>{save?.title ?? '故事模式'}</h1>
        {save && (
          <p>
            {save.saveName && (
              <b className={styles.tag} data-testid="story-save-tag">
                {save.saveName}
              </b>
            )}
            <span data-testid="story-progress-label">{progressLabel(save, progress)}</span>
          </p>
        )}
      </div>
      {isChoosing && <IconButton icon="close" label="取消多选" onTap={play.selection.clear} />}
      {save && !isChoosing && (
        <>
          <StoryTopBarButton
            icon="save"
            label="存档"
            badge={save.saveCount >= 2 ? String(save.saveCount) : undefined}
            onTap={sending ? undefined : () => void play.openSaves()}
            testId="story-open-saves"
          />
          <StoryTopBarButton
            icon="groups"
            label="在场角色"
            onTap={() => void openCast(play)}
            testId="story-open-cast"
          />
          <StoryTopBarButton
            icon="menu_book"
            label="剧情笔记"
            onTap={() => void openNotes(play).then((wantsSaves) => (wantsSaves ? play.openSaves() : undefined))}
            testId="story-open-notes"
          />
          <StoryTopBarButton icon="more_vert" label="更多" onTap={() => void openStoryMenu(play)} testId="story-more" />
        </>
      )}
    </header>
  )
}
