/*
 * Renders the commands of an agent form as a list of cards that can be edited and reordered. The
 * commands live in the form's draft: a card passes its change to the holder from
 * `createCommandsEditor`, which writes it to the draft, and the new draft renders the list again.
 * The holder's own state covers only saving, messages and the highlight after an import. With
 * `separate`, the view also follows the loading of the stored commands and offers a bar that saves
 * them apart from the rest of the form.
 */
import { memo, useEffect, useRef } from 'react'
import { stateHolder, useHolder } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import type { AgentCommand } from '@/shared/commands'
import { ActionButton, TextButton } from '@/ui/buttons'
import { followReorder } from '@/ui/followReorder'
import { FormSecondaryButton } from '@/ui/form/FormButtons'
import { FormNotice } from '@/ui/form/FormNotice'
import { FormTag } from '@/ui/form/FormTag'
import { FormTextField } from '@/ui/form/FormTextField'
import { RemoveEntryButton } from '@/ui/form/RemoveEntryButton'
import { Icon } from '@/ui/Icon'
import type { AgentForm } from '../agentForm'
import { EditorHead } from '../parts/EditorHead'
import styles from './CommandsEditor.module.css'
import { type CommandsHolder, createCommandsEditor, MOST_COMMANDS, type SeparateSave } from './commandsEditor'

/**
 * Marks the header of a card as the part that starts a drag. `CommandCard` sets the attribute and
 * `CommandsEditor` builds the selector from it, so touching the text fields doesn't move the card.
 */
const HANDLE = 'data-command-handle'
/**
 * Takes the place of `separate.known.state` for a new agent, since a hook can't be called
 * conditionally. Its phase is "loaded", so neither the loading text nor the failure text appears.
 * It is created once for the module, so the hook gets the same holder in every render.
 */
const NOTHING_SAVED = stateHolder({ phase: 'loaded' })

/** The editor for an agent's commands, which are buttons in its chat. */
export function CommandsEditor({ form, separate }: { form: AgentForm; separate?: SeparateSave }) {
  const editor = usePageHolder((page) => createCommandsEditor(page, form, separate))
  const commands = useHolder(form.draft, (draft) => draft.commands)
  const importedId = useHolder(editor.state, (state) => state.importedId)
  const { phase } = useHolder<{ phase: string }>(separate?.known.state ?? NOTHING_SAVED)
  const list = useRef<HTMLUListElement>(null)
  // The list element is rendered even without commands, so it exists when this effect runs.
  // Whatever `followReorder` returns is handed to React as the clean-up.
  useEffect(() => {
    if (list.current) return followReorder(list.current, { axis: 'y', handle: `[${HANDLE}]`, onMove: editor.move })
  }, [editor])

  // The buttons for adding and importing are hidden while the stored commands load, and once there
  // are 8 commands. After a failed load they are available along with the retry button. Retrying
  // ignores the rejected promise because a failure is shown through `phase`.
  return (
    <section className={styles.editor} data-testid="commands-editor">
      <EditorHead
        icon="bolt"
        title="智能体指令"
        count={commands.length > 0 ? `${commands.length}/${MOST_COMMANDS}` : undefined}
      />
      <p className={styles.explanation}>
        用户在聊天时可点击指令按钮触发特殊效果（如查看内心活动、获取隐藏信息），每次固定消耗 2 能量。
      </p>
      {separate && <CommandSaveBar editor={editor} separate={separate} form={form} />}
      {commands.length > 1 && (
        <FormNotice
          icon="drag_indicator"
          text="长按指令卡片顶部那一栏可以拖动调整顺序，聊天页的指令按钮按这个顺序排。"
        />
      )}
      <ul ref={list} className={styles.list}>
        {commands.map((command, index) => (
          <CommandCard
            key={command.id}
            command={command}
            place={index + 1}
            isImported={command.id === importedId}
            editor={editor}
          />
        ))}
      </ul>
      {phase === 'failed' && (
        <p className={styles.explanation}>
          原有指令没加载出来
          <TextButton label="重试" onTap={() => void separate?.known.ensure().catch(() => {})} />
        </p>
      )}
      {phase === 'loading' ? (
        <p className={styles.explanation}>正在加载原有指令…</p>
      ) : (
        commands.length < MOST_COMMANDS && (
          <>
            <FormSecondaryButton
              icon="storefront"
              label="从指令广场获取"
              onTap={() => void editor.importCommand()}
              testId="command-import"
            />
            <FormSecondaryButton icon="add" label="添加指令" onTap={editor.add} testId="command-add" />
          </>
        )
      )}
    </section>
  )
}

interface SaveBarProps {
  editor: CommandsHolder
  separate: SeparateSave
  form: AgentForm
}

/**
 * Renders nothing unless there is something to save or to report. If the user edits a command
 * while a success message is still showing, the message stays but the save button comes back
 * beside it.
 */
function CommandSaveBar({ editor, separate, form }: SaveBarProps) {
  const { saving, status } = useHolder(editor.state)
  // `isChanged` depends on both
  useHolder(separate.known.state)
  // The result isn't used. The hook is called for its subscription, so that the bar renders again
  // after each change of the commands and asks `isChanged` anew.
  useHolder(form.draft, ({ commands }) => commands)
  const isDirty = separate.known.isChanged()
  // Checking `saving` as well keeps the bar and its spinner in place until the request is over,
  // even if the commands no longer count as changed.
  if (!isDirty && !status && !saving) return null
  const tone = status ? (status.isFailure ? 'failed' : 'done') : 'open'
  return (
    <div className={styles.saveBar} data-tone={tone} data-testid="command-save-bar">
      <Icon name={tone === 'done' ? 'check_circle' : 'error_outline'} size={16} />
      <span>{status?.text ?? '指令有改动还没保存'}</span>
      {(isDirty || saving) && (
        <ActionButton
          label="保存指令"
          className={styles.save}
          spinnerSize={14}
          busy={saving}
          testId="command-save-now"
          onTap={() => void editor.save()}
        >
          <span>保存指令</span>
        </ActionButton>
      )}
    </div>
  )
}

interface CommandCardProps {
  command: AgentCommand
  place: number
  isImported: boolean
  editor: CommandsHolder
}

/**
 * `memo` lets a card skip rendering while its props stay the same. `editor.update` supports this
 * by keeping the objects of the other commands, so typing in one card doesn't render the rest; a
 * move renews all of them. The handlers pass the command's id, not its place, so they still hit
 * the right command after a reorder.
 */
const CommandCard = memo(({ command, place, isImported, editor }: CommandCardProps) => {
  const { id, name, description, prompt } = command
  // The cost of 2 in the notice is written out by hand, as it is in the explanation above the
  // list. Both must match `COST` in `commandsEditor.ts`.
  return (
    <li className={styles.card} data-imported={isImported}>
      <div className={styles.head} {...{ [HANDLE]: '' }}>
        <Icon name="drag_indicator" size={18} color="var(--text-dim)" />
        <span className={styles.place}>{place}</span>
        指令
        {isImported && <FormTag text="刚导入" />}
        <span className={styles.remove}>
          <RemoveEntryButton
            label={`删除指令 ${place}`}
            texts={[name, description, prompt]}
            onRemove={() => editor.remove(id)}
          />
        </span>
      </div>
      <FormTextField
        label="指令名称"
        uncounted
        value={name}
        onChange={(text) => editor.update(id, { name: text })}
        hint="例如：内心活动"
        maxLength={10}
        compact
      />
      <FormTextField
        label="指令描述"
        uncounted
        value={description}
        onChange={(text) => editor.update(id, { description: text })}
        hint="向用户展示的说明，例如：偷看TA现在在想什么"
        maxLength={50}
        compact
      />
      <FormTextField
        label="指令提示词"
        value={prompt}
        onChange={(text) => editor.update(id, { prompt: text })}
        hint="例如：以第一人称详细描述角色此刻的真实内心想法和情绪变化"
        maxLength={2000}
        minLines={2}
        maxLines={3}
        compact
      />
      <FormNotice text="固定消耗 2 能量；结果不计入对话记忆" />
    </li>
  )
})
