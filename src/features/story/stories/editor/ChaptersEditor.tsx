import { useHolder } from '@/core/holders'
import { AddItemButton } from '@/ui/form/AddItemButton'
import { FormBox, FormNotice } from '@/ui/form/FormNotice'
import { FormFieldLabel, FormTextField } from '@/ui/form/FormTextField'
import { EntryTools } from './EntryTools'
import styles from './editor.module.css'
import { changeEntry, type EntriesChange } from './entries'
import { type ChapterEntry, MOST_CHAPTERS, newChapter } from './storyDraft'
import type { StoryEditor } from './storyEditor'

export function ChaptersEditor({ editor }: { editor: StoryEditor }) {
  const chapters = useHolder(editor.draft, (draft) => draft.chapters)
  const edit = (change: EntriesChange<ChapterEntry>) =>
    editor.change((draft) => ({ ...draft, chapters: change(draft.chapters) }))
  const add = () => edit((all) => (all.length < MOST_CHAPTERS ? [...all, newChapter()] : all))
  return (
    <div className={styles.entries}>
      <div className={styles.entriesHead}>
        <FormFieldLabel label="主线章节" />
        <span className={styles.count}>
          {chapters.length}/{MOST_CHAPTERS}
        </span>
      </div>
      <FormNotice text="写 3～8 章：章节名玩家能看到，「这一章要发生的事」只有导演知道。也可以一章都不写，开局时导演会按故事设定拟一份。" />
      {chapters.map(({ key, title, goal }, index) => (
        <FormBox key={key} testId={`story-chapter-${index}`}>
          <div className={styles.entryHead}>
            <b>第 {index + 1} 章</b>
            <EntryTools
              entries={chapters}
              index={index}
              removeLabel="删除这一章"
              texts={[title, goal]}
              onChange={edit}
            />
          </div>
          <div className={styles.entries}>
            <FormTextField
              value={title}
              onChange={(text) => edit(changeEntry(key, { title: text }))}
              hint="章节名，例如：雨夜的广播"
              maxLength={20}
              compact
            />
            <FormTextField
              value={goal}
              onChange={(text) => edit(changeEntry(key, { goal: text }))}
              hint="这一章要发生的事（只给导演看），例如：玩家发现车票上的日期是二十年前，裴叙承认自己来过这座车站"
              maxLength={300}
              minLines={2}
              maxLines={5}
            />
          </div>
        </FormBox>
      ))}
      <AddItemButton
        icon="add"
        title={chapters.length === 0 ? '添加第一章' : '增加一章'}
        onTap={chapters.length < MOST_CHAPTERS ? add : undefined}
        testId="story-add-chapter"
      />
    </div>
  )
}
