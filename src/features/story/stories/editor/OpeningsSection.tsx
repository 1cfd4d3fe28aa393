import { useHolder } from '@/core/holders'
import { usePage } from '@/core/router'
import { NARRATOR_ID } from '@/shared/stories'
import { Tappable } from '@/ui/buttons'
import { showToast } from '@/ui/feedback'
import { AddItemButton } from '@/ui/form/AddItemButton'
import { FormBox, FormNotice } from '@/ui/form/FormNotice'
import { FormTextField } from '@/ui/form/FormTextField'
import { Icon } from '@/ui/Icon'
import { EntryTools } from './EntryTools'
import styles from './editor.module.css'
import { changeEntry, type EntriesChange } from './entries'
import { pickOpeningSpeaker, SpeakerFace } from './OpeningSpeakerSheet'
import { MOST_OPENING_LINES, newOpeningLine, type OpeningLineEntry } from './storyDraft'
import type { StoryEditor } from './storyEditor'

/** The lines that players see first. */
export function OpeningsSection({ editor }: { editor: StoryEditor }) {
  const page = usePage()
  const lines = useHolder(editor.draft, (draft) => draft.openingLines)
  const cast = useHolder(editor.draft, (draft) => draft.cast)
  const edit = (change: EntriesChange<OpeningLineEntry>) =>
    editor.change((draft) => ({ ...draft, openingLines: change(draft.openingLines) }))

  const addOpeningLine = async () => {
    if (cast.length === 0) return showToast('请先添加故事角色')
    if (lines.length >= MOST_OPENING_LINES) return showToast('开场对白最多添加 40 条')
    const speakerId = await pickOpeningSpeaker(cast)
    if (speakerId && page.alive) edit((all) => [...all, newOpeningLine(speakerId)])
  }
  const changeOpeningSpeaker = async ({ key, speakerId }: OpeningLineEntry) => {
    const chosen = await pickOpeningSpeaker(cast, speakerId)
    if (chosen && page.alive) edit(changeEntry(key, { speakerId: chosen }))
  }

  return (
    <>
      {lines.length === 0 && (
        <FormNotice text={`还没有开场内容：${cast.length === 0 ? '先添加角色，再写' : '写一句'}旁白或对白`} />
      )}
      {lines.map((line, index) => {
        const isNarration = line.speakerId === NARRATOR_ID
        const speaker = cast.find(({ id }) => id === line.speakerId)
        return (
          <FormBox key={line.key} testId={`story-opening-${index}`}>
            <div className={styles.entryHead}>
              <Tappable className={styles.speaker} label="更换发言者" onTap={() => void changeOpeningSpeaker(line)}>
                <SpeakerFace speaker={speaker} isNarration={isNarration} />
                <span className={styles.words}>
                  <b>
                    <span>{isNarration ? '旁白' : (speaker?.name ?? '角色')}</span>
                  </b>
                  <small>
                    第 {index + 1} 条开场{isNarration ? '旁白' : '对白'}
                  </small>
                </span>
                <Icon name="swap_horiz" size={18} />
              </Tappable>
              <EntryTools entries={lines} index={index} removeLabel="删除" texts={[line.content]} onChange={edit} />
            </div>
            <FormTextField
              value={line.content}
              onChange={(content) => edit(changeEntry(line.key, { content }))}
              hint={
                isNarration
                  ? '描述玩家进入故事前的环境、动作、心理或场景变化'
                  : '这个角色在玩家进入故事前说了什么或做了什么'
              }
              maxLength={4000}
              minLines={3}
              maxLines={8}
            />
          </FormBox>
        )
      })}
      <AddItemButton
        icon="add"
        title="添加开场内容"
        onTap={cast.length > 0 && lines.length < MOST_OPENING_LINES ? () => void addOpeningLine() : undefined}
        testId="story-add-opening"
      />
    </>
  )
}
