/*
 * Shows the permanent memory of one conversation in a sheet, together with the settings for its
 * automatic summaries and the agent's own notes. Two holders, created when the sheet mounts, keep
 * the state and send the requests; the components select parts of that state and pass taps back.
 * The holders ask for confirmation through functions supplied here, so that they need no dialogs
 * themselves. Loading or a failed load of the memory replaces all the cards, while a failure of
 * the notes leaves the rest of the sheet usable.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { useHolder } from '@/core/holders'
import { askForUnsaved } from '@/shared/askForUnsaved'
import { PrimaryButton, SecondaryButton } from '@/ui/buttons'
import { FormChoiceChips } from '@/ui/form/FormChoices'
import { FormSection } from '@/ui/form/FormSection'
import { FormSheet } from '@/ui/form/FormSheet'
import { FormTextField } from '@/ui/form/FormTextField'
import { confirmInDialog, showAppSheet } from '@/ui/sheets'
import { LoadErrorView, LoadingView } from '@/ui/states'
import { countGraphemes } from '@/ui/text/graphemes'
import { SavedSwitch } from '../settings/pieces'
import { AgentNotesCard } from './AgentNotesCard'
import { AutoSummaryFlowPanel } from './AutoSummaryFlowPanel'
import { type AgentNotesHolder, createAgentNotes } from './agentNotes'
import styles from './ConversationMemorySheet.module.css'
import { type ConversationMemoryHolder, createConversationMemory } from './conversationMemory'
import { MEMORY_LIMIT, SUMMARY_INTERVALS } from './records'

/**
 * Compared with the whole word on the button: '清空' makes a dialog destructive, but '确认关闭' doesn't.
 * If a destructive button gets another word, it must be added here too.
 */
const DESTROYS = new Set(['清空', '删除'])

const confirm = (title: string, message: string, yes: string, yesTestId?: string): Promise<boolean> =>
  confirmInDialog({ title, message, yes, destructive: DESTROYS.has(yes), yesTestId })

/**
 * Both holders receive this one object, and each sees just the questions that its own interface
 * declares.
 */
const questions = {
  confirmEmpty: () =>
    confirm(
      '清空永久记忆？',
      '保存空内容会删除这份永久记忆（包括自动整理的内容），删除后不能恢复。',
      '清空',
      'memory-confirm-clear',
    ),
  // The count matters only when summaries are turned off: with 7 messages counted, the user is
  // told that a progress of 7 is lost.
  confirmToggle: (enabled: boolean, accumulated: number) => {
    const word = enabled ? '开启' : '关闭'
    const message = enabled
      ? '开启后会以当前消息为新起点，之前的聊天不会计入触发进度。'
      : `关闭后会清空当前已累计的 ${accumulated} 条进度；再次开启时会从新的起点重新累计。`
    return confirm(`确认${word}自动整理？`, message, `确认${word}`)
  },
  wantsUnsaved: () => askForUnsaved('永久记忆有了新内容'),
  confirmDelete: (note: string) => confirm('删掉这条记忆？', `「${note}」\n\n删除后不能恢复。`, '删除'),
  confirmClear: () => confirm('清空 TA 记住的事？', '会删掉 TA 在聊天里自己记下的全部要点，删除后不能恢复。', '清空'),
}

export interface MemorySheetInput {
  /** The key of the conversation in the service. */
  conversationId: string
}

function ConversationMemorySheet({ conversationId, onClose }: MemorySheetInput & { onClose: () => void }) {
  // The function form of useState keeps one holder over all renders. Creating it directly in the
  // body would make a new one with empty state each time. A different conversationId in a sheet
  // that is already open would not be picked up.
  const [memory] = useState(() => createConversationMemory(conversationId, questions))
  const [notes] = useState(() => createAgentNotes(conversationId, questions))
  // The state begins with loading set, so the first render shows the loading view even though the
  // effect hasn't run yet.
  const { loading, loadFailed } = useHolder(memory.state)
  // Also used to try again, which reloads the notes too. Neither promise needs a catch, because
  // both holders turn a failed load into state.
  const load = () => {
    void memory.load()
    void notes.load()
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: only once, when the sheet opens
  useEffect(load, [])
  return (
    <FormSheet title="永久记忆" subtitle="角色会永远记住这里的内容" onClose={onClose} testId="memory-sheet">
      {loading ? (
        <div className={styles.room}>
          <LoadingView />
        </div>
      ) : loadFailed ? (
        <LoadErrorView
          title="永久记忆没加载出来"
          message="网络不太好，你的记忆还在，没有丢。重新加载一下就好"
          onRetry={load}
          testId="memory-load-failed"
        />
      ) : (
        <MemoryCards memory={memory} notes={notes} place={conversationId} />
      )}
    </FormSheet>
  )
}

interface MemoryCardsProps {
  memory: ConversationMemoryHolder
  notes: AgentNotesHolder
  /**
   * The conversation id, passed on to the notes card under this name.
   */
  place: string
}

const MemoryCards = ({ memory, notes, place }: MemoryCardsProps): ReactNode => {
  // Editing replaces only the card with the saved text. The summary settings and the notes stay in
  // place below the editor.
  const editing = useHolder(memory.state, (state) => state.editing)
  return (
    <>
      {editing ? <MemoryEditor memory={memory} /> : <SavedMemory memory={memory} />}
      <AutoSummaryCard memory={memory} />
      <AgentNotesCard notes={notes} place={place} />
    </>
  )
}

function SavedMemory({ memory }: { memory: ConversationMemoryHolder }) {
  const content = useHolder(memory.state, (state) => state.savedContent)
  // For an empty memory this is the empty string, which React renders as nothing, so no count of
  // zero appears.
  const count = content && (
    <span className={styles.badge}>
      {countGraphemes(content)}/{MEMORY_LIMIT}
    </span>
  )
  return (
    <FormSection title="记忆内容" icon="psychology" trailing={count}>
      {content ? (
        <p className={styles.content}>{content}</p>
      ) : (
        <div className={styles.empty}>
          <strong>还没有永久记忆</strong>
          写下角色应该永远记住的事，比如你们的关系、重要约定
        </div>
      )}
      <SecondaryButton
        label={content ? '编辑记忆' : '填写记忆'}
        icon="edit"
        height={44}
        onTap={() => void memory.startEdit()}
      />
    </FormSection>
  )
}

function MemoryEditor({ memory }: { memory: ConversationMemoryHolder }) {
  const text = useHolder(memory.text)
  // While a save runs, the field is disabled and "取消" has no handler. saveEdit has already taken
  // the text by then and drops the unsaved copy when it succeeds, so anything typed in between
  // would be lost.
  const saving = useHolder(memory.state, (state) => state.savingMemory)
  return (
    <FormSection title="编辑永久记忆" icon="edit">
      <FormTextField
        label="记忆内容"
        value={text}
        onChange={memory.type}
        hint="例如：我叫小雨，是你青梅竹马。我们约好毕业后一起去海边看日出…"
        maxLength={MEMORY_LIMIT}
        minLines={5}
        maxLines={10}
        disabled={saving}
        testId="memory-edit-field"
      />
      <div className={styles.buttons}>
        <SecondaryButton label="取消" height={44} onTap={saving ? undefined : memory.cancelEdit} />
        <PrimaryButton label="保存" height={44} busy={saving} onTap={() => void memory.saveEdit()} />
      </div>
    </FormSection>
  )
}

/**
 * The chips compare strings, so a count of 30 becomes the value '30', and AutoSummaryCard turns it
 * back with Number.
 */
const INTERVALS = SUMMARY_INTERVALS.map((count) => ({ label: `${count}条`, value: String(count) }))

function AutoSummaryCard({ memory }: { memory: ConversationMemoryHolder }) {
  // The switch and the chips show the settings last confirmed by a save or load. A declined or
  // failed change therefore needs no undoing here. Likewise, hasMemory follows the saved content
  // and not the text being typed.
  const { summaryConfig, savingConfig, savedContent } = useHolder(memory.state)
  const { enabled, energyCostPerSummary, accumulatedTurns, turnInterval } = summaryConfig
  return (
    <FormSection
      title="自动整理"
      icon="auto_awesome"
      trailing={
        <SavedSwitch
          label="自动整理"
          value={enabled}
          saving={savingConfig}
          onChange={(next) => void memory.toggleAutoSummary(next)}
          testId="auto-summary-switch"
        />
      }
    >
      <p className={styles.note}>
        开启后按设置累计新消息，达到间隔时自动把近期对话融合进永久记忆（每次 {energyCostPerSummary} 能量）。
      </p>
      <AutoSummaryFlowPanel
        enabled={enabled}
        hasMemory={savedContent !== ''}
        counted={accumulatedTurns}
        interval={turnInterval}
      />
      {enabled && (
        <>
          <span className={styles.note}>整理间隔（新消息）</span>
          <FormChoiceChips
            label="整理间隔（新消息）"
            items={INTERVALS}
            value={String(turnInterval)}
            onChange={(count) => void memory.setSummaryInterval(Number(count))}
          />
        </>
      )}
    </FormSection>
  )
}

/**
 * A newly mounted sheet has new holders, so text typed in an earlier one comes back only through
 * the unsaved texts that conversationMemory.ts stores.
 */
export const openConversationMemory = (input: MemorySheetInput) =>
  showAppSheet(({ close }) => <ConversationMemorySheet {...input} onClose={close} />)
