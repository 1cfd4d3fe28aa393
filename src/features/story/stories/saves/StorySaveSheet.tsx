import { type CSSProperties, useEffect, useState } from 'react'
import { useHolder } from '@/core/holders'
import { endingKindFor } from '@/shared/stories'
import { SecondaryButton, TextButton } from '@/ui/buttons'
import { FormTextField } from '@/ui/form/FormTextField'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import { AppBottomSheet, AppDialog, confirmInDialog, showAppDialog, showAppSheet, showPopupMenu } from '@/ui/sheets'
import { LoadErrorView, LoadingView } from '@/ui/states'
import type { StorySave, StorySaveEntry } from '../records/storySave'
import { StoryActionButton } from '../StoryActionButton'
import styles from './StorySaveSheet.module.css'
import {
  createSavesList,
  LONGEST_NAME,
  type SavesAnswer,
  type SavesInput,
  type SavesList,
  type SavesQuestions,
} from './savesList'
import { saveMetaLine, savePersonaLabel, saveSubtitle } from './saveTexts'

const Pill = ({ text, color }: { text: string; color: string }) => (
  <span className={styles.pill} style={{ '--pill': color } as CSSProperties}>
    {text}
  </span>
)

interface StorySaveRowProps {
  save: StorySaveEntry
  current: boolean
  onSwitch?: () => void
  onMenu: (button: HTMLElement) => void
}

function StorySaveRow({ save, current, onSwitch, onMenu }: StorySaveRowProps) {
  const { conversationId, saveName, endingKind, persona, lastMessage } = save
  const ending = endingKind ? endingKindFor(endingKind) : undefined
  return (
    <li className={styles.row} data-current={current ? '' : undefined}>
      <button
        type="button"
        className={styles.words}
        disabled={!onSwitch}
        onClick={onSwitch}
        data-testid={`story-save-${conversationId}`}
      >
        <span className={styles.name}>
          <strong>{saveName}</strong>
          {current && <Pill text="正在玩" color="var(--accent)" />}
          {ending && <Pill text={`${ending.label} · ${ending.mark}`} color={ending.color} />}
          {persona.custom && (
            <Pill
              text={savePersonaLabel(persona) ? `人设 · ${savePersonaLabel(persona)}` : '单独人设'}
              color="var(--mint)"
            />
          )}
        </span>
        {saveSubtitle(save) && <span className={styles.place}>{saveSubtitle(save)}</span>}
        {lastMessage.trim() && <span className={styles.last}>{lastMessage.trim()}</span>}
        <small>{saveMetaLine(save)}</small>
      </button>
      <button
        type="button"
        className={styles.menu}
        aria-label={`${saveName}：存档操作`}
        aria-haspopup="menu"
        title="存档操作"
        data-testid={`story-save-menu-${conversationId}`}
        onClick={({ currentTarget }) => onMenu(currentTarget)}
      >
        <Icon name="more_vert" size={20} />
      </button>
    </li>
  )
}

function RenameDialog({ name, onClose }: { name: string; onClose: (name?: string) => void }) {
  const [typed, setTyped] = useState(name)
  return (
    <AppDialog
      title="存档改名"
      actions={
        <>
          <TextButton label="取消" color="var(--text-secondary)" onTap={() => onClose()} />
          <TextButton label="保存" onTap={() => onClose(typed)} testId="story-save-rename-confirm" />
        </>
      }
    >
      <FormTextField
        label="存档名"
        value={typed}
        onChange={setTyped}
        hint="留空恢复默认名"
        maxLength={LONGEST_NAME}
        onSubmit={() => onClose(typed)}
        enterKeyHint="done"
        autoFocus
        compact
        testId="story-save-rename-field"
      />
    </AppDialog>
  )
}

const questions: SavesQuestions = {
  rename: (name) => showAppDialog<string>(({ close }) => <RenameDialog name={name} onClose={close} />),
  async confirmDelete(name) {
    const answer = await confirmInDialog({
      title: `删除「${name}」？`,
      message: '删除后这段剧情无法找回。',
      yes: '删除',
      destructive: true,
      yesTestId: 'story-save-delete-confirm',
    })
    return answer === true
  },
}

function StorySaveSheet({ list, canFork }: { list: SavesList; canFork: boolean }) {
  const { saves, loadError, busy } = useHolder(list.state)
  useEffect(() => void list.load(), [list])
  const openMenu = async (save: StorySaveEntry, button: HTMLElement) => {
    const chosen = await showPopupMenu<'rename' | 'remove'>(button, [
      { label: '改名', value: 'rename', icon: 'edit' },
      { label: '删除', value: 'remove', icon: 'delete_outline', destructive: true },
    ])
    if (chosen) await list[chosen](save)
  }
  return (
    <AppBottomSheet
      padding="0 16px 16px"
      testId="story-saves"
      footer={
        <div className={styles.buttons}>
          {canFork && (
            <SecondaryButton
              label="从当前进度另开分支"
              icon="call_split"
              onTap={busy ? undefined : () => void list.fork()}
              testId="story-save-fork"
            />
          )}
          <StoryActionButton
            label="从头开始新存档"
            busy={busy}
            onTap={() => void list.startNew()}
            testId="story-save-new"
          />
        </div>
      }
    >
      <header className={styles.header}>
        <Icon name="account_tree" size={22} />
        <h2>存档与分支</h2>
        {busy && <Spinner size={16} />}
      </header>
      <p className={styles.note}>每个存档是一条独立的故事线，可以随时切换或从某一刻另开分支</p>
      {loadError ? (
        <LoadErrorView compact title={loadError} retryLabel="重试" onRetry={() => void list.load()} />
      ) : saves ? (
        <ul className={styles.list}>
          {saves.map((save) => (
            <StorySaveRow
              key={save.conversationId}
              save={save}
              current={list.isCurrent(save)}
              onSwitch={busy || list.isCurrent(save) ? undefined : () => void list.open(save)}
              onMenu={(button) => void openMenu(save, button)}
            />
          ))}
        </ul>
      ) : (
        <div className={styles.room}>
          <LoadingView />
        </div>
      )}
    </AppBottomSheet>
  )
}

/** "存档与分支": lets the user open, create, rename and delete the saves of one story. */
export async function openStorySaveSheet(input: SavesInput): Promise<SavesAnswer> {
  let choose: (save: StorySave) => void = () => {}
  const list = createSavesList(input, questions, (save) => choose(save))
  const save = await showAppSheet<StorySave>(
    ({ close }) => {
      choose = close
      return <StorySaveSheet list={list} canFork={input.conversationId !== undefined} />
    },
    { heightShare: 0.78 },
  )
  if (save) return { save, isChanged: true, isOpenGone: false }
  if (list.state.get().busy) input.onWaiting?.()
  return list.close()
}
