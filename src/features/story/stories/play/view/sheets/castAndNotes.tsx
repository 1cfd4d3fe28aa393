/*
 * Shows two bottom sheets of a story that is being played: the characters present, and the notes
 * on the plot so far. Both take one snapshot of the play state before they open, so the sheet's
 * content comes from that moment. Then they wait for the sheet to close and check that the page is
 * still alive before anything follows from the answer. The cast sheet passes the chosen character
 * on to the play itself, while the notes sheet only tells its caller whether to go on to the
 * saves.
 */
import { storyTypeLabel } from '@/shared/stories'
import { SecondaryButton } from '@/ui/buttons'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import type { StorySave } from '../../../records/storySave'
import { isGameSave } from '../../playStore'
import type { StoryPlay } from '../../storyPlay'
import { StoryAvatar } from '../StoryAvatar'
import { NoteField, SheetHeader, StoryMenuRow } from './pieces'
import styles from './pieces.module.css'

/** Shows the characters. The user can choose one of them to answer the next line. */
export async function openCast(play: StoryPlay): Promise<void> {
  const { save, progress } = play.state.get()
  const chosen = await showAppSheet<string>(
    ({ close }) => (
      <AppBottomSheet floating padding="4px 14px 16px">
        <SheetHeader icon="groups" title="在场角色" note={isGameSave(save) ? '' : '点名后，下一句只让 TA 回应'} />
        <div className={styles.rows}>
          {save?.characters.map(({ agentId, name, avatarUrl, introduction }) => {
            // Not every character needs an affection entry. Without one, the heart and the stage
            // are left out and the name stands alone.
            const feeling = progress.affection.find((entry) => entry.agentId === agentId)
            return (
              <section key={agentId} className={styles.member}>
                <StoryAvatar picture={avatarUrl} name={name} size={44} />
                <div>
                  <header>
                    <div>
                      <strong>{name}</strong>
                      {feeling && (
                        <em>
                          ♥ {feeling.value} · {feeling.stage}
                        </em>
                      )}
                    </div>
                    {!isGameSave(save) && (
                      <SecondaryButton label="点名回应" height={36} expand={false} onTap={() => close(agentId)} />
                    )}
                  </header>
                  {introduction.trim() && <p>{introduction.trim()}</p>}
                </div>
              </section>
            )
          })}
        </div>
      </AppBottomSheet>
    ),
    { heightShare: 0.5 },
  )
  // The page can be left while the sheet is open, so its state is checked again after the wait.
  // Closing without a choice keeps the current target.
  if (chosen && play.page.alive) play.addressTo(chosen)
}

/** Who the user is in this save. */
function describeIdentity({ persona, playerName, playerRole }: StorySave): string {
  // A custom persona with an empty name falls back to the player's name, as does a save without a
  // custom persona.
  const name = (persona.custom && persona.name) || playerName
  // Empty parts are dropped before joining, so no stray colon or line break remains. The name "A"
  // with the role "B" gives "A：B", and without a role just "A".
  const lines = [
    [name, playerRole].filter(Boolean).join('：'),
    persona.custom && persona.prompt ? `本存档人设：${persona.prompt}` : '',
  ]
  return lines.filter(Boolean).join('\n') || '未设定，按你在剧情里的言行来'
}

/** Shows what has happened so far. Returns true if the user wants to see the saves. */
export async function openNotes(play: StoryPlay): Promise<boolean> {
  const { save, progress } = play.state.get()
  // The notes are made from the save, so without one no sheet opens and the caller gets false.
  if (!save) return false
  const { summary, ending } = progress
  const reached = ending ? ` · 已达成「${ending.title}」，正在番外` : ''
  const wantsSaves = await showAppSheet<boolean>(
    ({ close }) => (
      <AppBottomSheet floating padding="4px 14px 16px" testId="story-notes">
        <SheetHeader icon="menu_book" title="剧情笔记" note="导演替你记下的来龙去脉" />
        <NoteField label="到目前为止" value={summary ?? '故事刚刚开始，还没有需要记下的事。'} />
        <NoteField label="我的身份" value={describeIdentity(save)} />
        <NoteField label="故事" value={`${storyTypeLabel(save.storyType)} · 第 ${save.storyVersion} 版${reached}`} />
        <StoryMenuRow
          icon="account_tree"
          title="存档与分支"
          note="切换、另开分支、从头开始"
          onTap={() => close(true)}
        />
      </AppBottomSheet>
    ),
    { heightShare: 0.55 },
  )
  // Anything but an explicit true, such as a dismissed sheet, counts as no. A page that has gone
  // also gives false, so the caller opens nothing on top of it.
  return wantsSaves === true && play.page.alive
}
