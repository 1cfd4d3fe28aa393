/*
 * Shows the settings menu of a story and runs the action the user picks. The sheet itself does
 * nothing but report a key: showAppSheet resolves with it after a tap, and openStoryMenu then
 * looks up the matching action. Because of this the menu is closed before another sheet or picker
 * opens. The save is read once at the start and serves both the rows and the later action.
 */
import { useHolder } from '@/core/holders'
import { openConversationMemory } from '@/features/talk/companion'
import { chooseAgentForPersona, openPersonaPicker } from '@/features/talk/personas'
import { reportContent } from '@/shared/report/contentReport'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import type { StorySave } from '../../../records/storySave'
import { reportStory } from '../../../reportStory'
import { savePersonaLabel } from '../../../saves/saveTexts'
import type { StoryPlay } from '../../storyPlay'
import { SheetHeader, StoryMenuRow } from './pieces'
import styles from './pieces.module.css'

/**
 * Links the rows to the actions. A key added here must also get an entry in the actions of
 * openStoryMenu, or the code won't compile.
 */
type MenuKey = 'scenic' | 'music' | 'memory' | 'save_persona' | 'model_persona' | 'persona' | 'new_save' | 'report'

/**
 * Used only for the wording of the report row; the target of a report is chosen in
 * reportStoryOrCard.
 */
const isCardSave = ({ cardType, cardAgentId }: StorySave) => cardType !== undefined && cardAgentId !== undefined

function StoryMenuSheet({
  play,
  save,
  onChosen,
}: {
  play: StoryPlay
  save: StorySave
  onChosen: (key: MenuKey) => void
}) {
  // Followed live, so the icon and title of the music row change if playback starts or stops while
  // the menu is open. The row itself is there only if the save has a music address that isn't
  // blank.
  const isPlaying = useHolder(play.music, ({ phase }) => phase === 'playing')
  // With a custom persona the note shows its label, or a general word if that label is empty.
  // Otherwise it says that the save follows the other persona settings.
  const { persona } = save
  return (
    <AppBottomSheet floating padding="4px 14px 16px" testId="story-menu">
      <SheetHeader icon="tune" title="故事设置" note="画面、声音和你的人设" />
      <div className={styles.rows}>
        <StoryMenuRow
          icon="landscape"
          title="赏景"
          note="收起剧情，只看背景画面"
          color="var(--mint)"
          onTap={() => onChosen('scenic')}
        />
        {save.backgroundMusicUrl.trim() && (
          <StoryMenuRow
            icon={isPlaying ? 'pause' : 'play_arrow'}
            title={isPlaying ? '暂停背景音乐' : '播放背景音乐'}
            note="故事自带的配乐"
            onTap={() => onChosen('music')}
          />
        )}
        <StoryMenuRow
          icon="psychology"
          title="记忆与总结"
          note="查看和整理这段剧情的长期记忆"
          onTap={() => onChosen('memory')}
        />
        <StoryMenuRow
          icon="badge"
          title="本存档人设"
          note={
            persona.custom
              ? `正在使用：${savePersonaLabel(persona) || '单独人设'}（只对这个存档生效）`
              : '每个存档可以单独设置，现在跟随专属 / 全局人设'
          }
          testId="story-menu-save-persona"
          onTap={() => onChosen('save_persona')}
        />
        <StoryMenuRow
          icon="face"
          title="智能体专属人设"
          note="选择角色并设置你在它面前的人设"
          onTap={() => onChosen('model_persona')}
        />
        <StoryMenuRow
          icon="person"
          title="选择全局人设"
          note="切换全局模式下使用的人设"
          onTap={() => onChosen('persona')}
        />
        <StoryMenuRow
          icon="restart_alt"
          title="从头开始新存档"
          note="当前存档会保留，随时可以切回来"
          color="var(--error)"
          testId="story-menu-new-save"
          onTap={() => onChosen('new_save')}
        />
        <StoryMenuRow
          icon="flag"
          title={isCardSave(save) ? '举报卡片' : '举报故事'}
          note="内容违规或令你不适，提交给平台核实处理"
          color="var(--error)"
          testId="story-menu-report"
          onTap={() => onChosen('report')}
        />
      </div>
    </AppBottomSheet>
  )
}

/**
 * A card is reported by its agent, anything else by its story. A save with a cardType but no
 * cardAgentId therefore falls through to the story report, and one without a storyId either gives
 * undefined and reports nothing.
 */
function reportStoryOrCard({ cardAgentId, cardType, storyId, title }: StorySave) {
  if (cardType && cardAgentId)
    return reportContent({
      kind: 'standard-agent',
      id: cardAgentId,
      subject: title ? `举报「${title}」` : '举报卡片',
    })
  return storyId ? reportStory(storyId, title) : undefined
}

/** "更多": the background, the music, the user's personas and further actions. */
export async function openStoryMenu(play: StoryPlay): Promise<void> {
  const { save } = play.state.get()
  // Without a save there are no settings to show, and the actions below rely on it being present.
  if (!save) return
  const chosen = await showAppSheet<MenuKey>(({ close }) => <StoryMenuSheet play={play} save={save} onChosen={close} />)
  // Nothing happens if the sheet was dismissed or the page has gone in the meantime.
  if (!chosen || !play.page.alive) return
  // Built only after the choice, and just one entry is called. Some entries are methods of play
  // passed directly, others are wrapped because they need arguments.
  const actions: Record<MenuKey, () => unknown> = {
    scenic: () => play.setScenic(true),
    music: play.toggleMusic,
    // The memory of a story is addressed by its conversation id with a prefix, so an id of 42
    // becomes 'story:42'.
    memory: () => openConversationMemory({ conversationId: `story:${save.conversationId}` }),
    save_persona: play.editSavePersona,
    model_persona: () => chooseAgentForPersona(save.characters, '选择故事中的智能体'),
    persona: () => openPersonaPicker('故事模式'),
    new_save: play.startNewSave,
    report: () => reportStoryOrCard(save),
  }
  // Awaited so that the promise of openStoryMenu settles only after the chosen action has, and a
  // failure reaches the caller. Actions that return no promise pass straight through.
  await actions[chosen]()
}
