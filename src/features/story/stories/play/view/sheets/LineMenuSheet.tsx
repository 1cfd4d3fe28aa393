/*
 * Opens a bottom sheet with what can be done to one line of the story and hands the choice to
 * play.act. Which rows appear is decided by actionsFor; the table here only gives each action its
 * look.
 */
import { haptic } from '@/platform/phone'
import { userProfile } from '@/shared/people/userProfile'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import type { StoryMessage } from '../../../records/storyMessage'
import { actionsFor, type LineAction } from '../../lineActions'
import { latestTurnId } from '../../playStore'
import type { StoryPlay } from '../../storyPlay'
import { MessagePreviewCard, StoryMenuRow } from './pieces'
import styles from './pieces.module.css'

/**
 * Looked up by action name, so a LineAction without an entry here would be a type error where the
 * rows are drawn.
 */
const ROWS = {
  rewind: {
    icon: 'history',
    title: '回溯到这里',
    note: '保留这一幕，删掉它之后的剧情（已扣能量不退）',
    color: 'var(--error)',
  },
  regenerate: { icon: 'refresh', title: '重说这一幕', note: '用同样的行动重新生成最新一幕，重新按轮扣能量' },
  fork: {
    icon: 'call_split',
    title: '从这里另开分支',
    note: '复制到这一条为止的剧情，开一个新存档',
    color: 'var(--mint)',
  },
  share: { icon: 'forum', title: '分享到评论区', note: '可以继续勾选更多消息一起分享' },
  report: {
    icon: 'flag',
    title: '举报这条内容',
    note: '内容违规或令你不适，提交给平台核实处理',
    color: 'var(--error)',
  },
} as const

/** Opens the menu for a line. */
export async function openLineMenu(play: StoryPlay, message: StoryMessage): Promise<void> {
  // The id of the latest turn is read when the menu opens, as it affects which actions are
  // offered.
  const actions = actionsFor(message, latestTurnId(play.state.get()))
  if (actions.length === 0) return
  // Comes after the empty check, so the phone doesn't vibrate when no menu follows.
  haptic()
  // Falls back for an empty name as well as for a profile that isn't loaded.
  const userName = userProfile.state.get().value?.userName || '我'
  const chosen = await showAppSheet<LineAction>(({ close }) => (
    <AppBottomSheet floating padding="4px 14px 16px" testId="story-line-menu">
      <MessagePreviewCard message={message} userName={userName} />
      <div className={styles.rows}>
        {actions.map((action) => (
          <StoryMenuRow key={action} {...ROWS[action]} testId={`story-action-${action}`} onTap={() => close(action)} />
        ))}
      </div>
    </AppBottomSheet>
  ))
  // The sheet can stay open for a long time, so the page is checked again before anything is
  // changed.
  if (chosen && play.page.alive) await play.act(chosen, message)
}
