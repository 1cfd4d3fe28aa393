/*
 * Draws the name and introduction inputs with their counters. Each subscribes to its own field of
 * the editor and writes back through `editor.change`, so the text lives in the editor and not in
 * the components.
 */
import { useHolder } from '@/core/holders'
import { LineLimitFormatter } from '@/ui/form/formatters'
import { TextInput } from '@/ui/form/TextInput'
import styles from './ProfileTextFields.module.css'
import { LONGEST_NAME, type ProfileEditor } from './profileEditor'

const LONGEST_INTRODUCTION = 150
const MOST_LINES = 8
const LINE_LIMIT = [new LineLimitFormatter()]

/**
 * `length` counts UTF-16 units, so an emoji such as 😀 counts as 2. `|| undefined` removes the
 * attribute; React would write false as the text "false".
 */
export function NicknameField({ editor }: { editor: ProfileEditor }) {
  const name = useHolder(editor.fields, ({ userName }) => userName)
  return (
    <div className={styles.name} data-over={name.length > LONGEST_NAME || undefined}>
      <TextInput
        value={name}
        onChange={(userName) => editor.change({ userName })}
        hint="输入你的昵称"
        label="昵称"
        maxLength={LONGEST_NAME}
        className={styles.input}
      />
      <span className={styles.count}>
        {name.length}/{LONGEST_NAME}
      </span>
    </div>
  )
}

export function IntroductionField({ editor }: { editor: ProfileEditor }) {
  const introduction = useHolder(editor.fields, ({ introduction }) => introduction)
  // An empty text counts as one line, since `split` then gives one empty string. With seven line
  // breaks there are 8 lines, and `data-full` is set.
  const lines = introduction.split('\n').length
  return (
    <div className={styles.introduction} data-over={introduction.length > LONGEST_INTRODUCTION || undefined}>
      <TextInput
        value={introduction}
        onChange={(introduction) => editor.change({ introduction })}
        hint="介绍一下自己吧..."
        label="个人介绍"
        maxLength={LONGEST_INTRODUCTION}
        formatters={LINE_LIMIT}
        minLines={4}
        maxLines={MOST_LINES}
        className={styles.input}
      />
      <p className={styles.counts}>
        <span className={styles.lines} data-full={lines >= MOST_LINES || undefined}>
          行 {lines}/{MOST_LINES}
        </span>
        <span className={styles.count}>
          {introduction.length}/{LONGEST_INTRODUCTION}
        </span>
      </p>
    </div>
  )
}
