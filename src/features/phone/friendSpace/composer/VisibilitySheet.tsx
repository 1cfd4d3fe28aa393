/*
 * Asks in a bottom sheet which agents may see a post: all, chosen ones or none. `chooseVisibility`
 * opens the sheet with the current choice and resolves with the new one. Until the user finishes,
 * changes stay in the sheet's own state, so closing it discards them.
 */
import { useState } from 'react'
import { AgentAvatar } from '@/shared/avatars/AgentAvatar'
import type { MicroChatFriend } from '@/shared/microChat/records/contacts'
import { TextButton } from '@/ui/buttons'
import { CheckBox } from '@/ui/choices'
import { showSnack } from '@/ui/feedback'
import { FormSegmentedChoice } from '@/ui/form/FormChoices'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import styles from './VisibilitySheet.module.css'
import { MOST_CHOSEN, type Visibility } from './visibility'

/**
 * `as const` keeps the values as literal types, so that the chosen one fits the `mode` of a
 * `Visibility`.
 */
const MODES = [
  { value: 'all', label: '全部' },
  { value: 'selected', label: '指定' },
  { value: 'none', label: '不给看' },
] as const

/**
 * There is no note for `selected`, because that mode shows the list of friends instead. The sheet
 * checks the mode before it looks up a note.
 */
const NOTES = {
  all: '所有已加好友的智能体都可能看见并参与互动。',
  none: '智能体不会看见这条动态，也不会触发智能体评论调用。',
}

interface VisibilitySheetProps {
  first: Visibility
  friends: readonly MicroChatFriend[]
  onDone: (visibility: Visibility) => void
}

function VisibilitySheet({ first, friends, onDone }: VisibilitySheetProps) {
  const [{ mode, chosenIds }, setVisibility] = useState(first)
  const choose = (id: string, isChosen: boolean) => {
    // Only adding is limited: with 100 chosen, the next one is refused with a message, but
    // unchecking still works.
    if (isChosen && chosenIds.length >= MOST_CHOSEN) return showSnack(`单条动态最多选择${MOST_CHOSEN}个智能体`)
    // Taking the id out first means that adding it again can't make a duplicate.
    const others = chosenIds.filter((other) => other !== id)
    setVisibility({ mode, chosenIds: isChosen ? [...others, id] : others })
  }
  // A selection of nobody can't be finished. The chosen ids survive a change of mode, so going to
  // another mode and back restores the ticks.
  const canFinish = mode !== 'selected' || chosenIds.length > 0
  return (
    <AppBottomSheet>
      <header className={styles.head}>
        <h2>智能体可见范围</h2>
        <TextButton label="完成" onTap={canFinish ? () => onDone({ mode, chosenIds }) : undefined} />
      </header>
      <FormSegmentedChoice
        items={MODES}
        value={mode}
        onChange={(value) => setVisibility({ mode: value, chosenIds })}
        label="可见范围"
      />
      {mode !== 'selected' ? (
        <p className={styles.note}>{NOTES[mode]}</p>
      ) : friends.length === 0 ? (
        <p className={styles.note}>暂无可选择的智能体好友</p>
      ) : (
        <ul className={styles.friends}>
          {friends.map(({ agentId, name, avatarUrl }) => (
            <li key={agentId}>
              <CheckBox value={chosenIds.includes(agentId)} onChange={(isChosen) => choose(agentId, isChosen)}>
                <span className={styles.friend}>
                  <AgentAvatar src={avatarUrl} name={name} size={42} color="#60a5fa" />
                  <span>{name}</span>
                </span>
              </CheckBox>
            </li>
          ))}
        </ul>
      )}
    </AppBottomSheet>
  )
}

/** Returns undefined if the user closes the sheet without an answer. */
export const chooseVisibility = (first: Visibility, friends: readonly MicroChatFriend[]) =>
  showAppSheet<Visibility>(({ close }) => <VisibilitySheet first={first} friends={friends} onDone={close} />, {
    heightShare: 0.78,
  })
