/*
 * Shows the poll of a post draft and reports each edit to the composer. It keeps no state of its
 * own: texts, options and validity are derived from `poll`, so a change becomes visible once the
 * parent passes a new draft. Buttons for adding and removing options appear only within the limits
 * of `postForm`.
 */
import type { Ref } from 'react'
import { haptic } from '@/platform/phone'
import { IconButton, TextButton } from '@/ui/buttons'
import { AddItemButton } from '@/ui/form/AddItemButton'
import { askToRemoveEntry } from '@/ui/form/RemoveEntryButton'
import { type TextField, TextInput } from '@/ui/form/TextInput'
import styles from './PollEditor.module.css'
import type { PostComposer } from './postComposer'
import { FEWEST_OPTIONS, isPollValid, isRepeatedOption, MOST_OPTIONS, type PollDraft } from './postForm'

interface PollEditorProps {
  composer: PostComposer
  poll: PollDraft
  question: Ref<TextField>
}

export function PollEditor({ composer, poll, question }: PollEditorProps) {
  // Wraps an action so that the phone gives a light haptic before it runs.
  const felt = (action: () => void) => () => {
    haptic('light')
    action()
  }
  // Doesn't use `felt`, because the haptic belongs to the tap while the removal waits for the
  // answer. The question and all options are handed over, so a poll with only an option filled in
  // counts as begun too.
  const remove = async () => {
    haptic('light')
    if (await askToRemoveEntry('移除投票', [poll.question, ...poll.options])) composer.removePoll()
  }
  return (
    <section className={styles.poll}>
      <header className={styles.header}>
        <h2>投票</h2>
        <TextButton label="移除" height={36} color="var(--text-secondary)" onTap={() => void remove()} />
      </header>
      <TextInput
        ref={question}
        value={poll.question}
        onChange={composer.editPollQuestion}
        hint="投票问题"
        label="投票问题"
        maxLength={200}
        className={styles.field}
      />
      {poll.options.map((option, place) => {
        // Options have no id and their texts may repeat or change with each keystroke, so the
        // place serves as key and the input keeps its focus while typing.
        const key = `${place}`
        // Places count from 0 but names from 1, so place 0 is '选项 1'. The delete button uses the
        // same name.
        const name = `选项 ${place + 1}`
        const isRepeated = isRepeatedOption(poll, place)
        return (
          <div key={key} className={styles.option}>
            <TextInput
              value={option}
              onChange={(text) => composer.editPollOption(place, text)}
              hint={name}
              label={name}
              maxLength={120}
              className={styles.field}
              invalid={isRepeated}
            />
            {isRepeated && <span className={styles.repeated}>重复</span>}
            {poll.options.length > FEWEST_OPTIONS && (
              <IconButton
                icon="close"
                size={18}
                label={`删除${name}`}
                onTap={felt(() => composer.removePollOption(place))}
              />
            )}
          </div>
        )
      })}
      {poll.options.length < MOST_OPTIONS && (
        <AddItemButton icon="add" title="加一个选项" onTap={felt(composer.addPollOption)} />
      )}
      <p className={styles.footer}>
        {isPollValid(poll) ? '单选 · 投票后不能改 · 投过才能看结果' : '填好问题和至少两个不重复的选项才能发布'}
      </p>
    </section>
  )
}
