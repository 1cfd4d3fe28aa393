/*
 * Shows the conversations with an agent in a bottom sheet, where the user can start, open, rename
 * and delete them or change their persona. The sheet keeps one object from
 * `createConversationArchives`, which does the work, and renders its state. A tap on a row calls
 * that object directly, while the "more" button first opens a menu, whose answer is the name of
 * the method to call.
 */
import { useEffect, useState } from 'react'
import { useHolder } from '@/core/holders'
import { readSavePersona } from '@/features/talk/personas'
import type { ConversationArchive } from '@/shared/archives'
import { IconButton, PrimaryButton } from '@/ui/buttons'
import { FormSheet } from '@/ui/form/FormSheet'
import { Icon, type IconName } from '@/ui/Icon'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import { LoadErrorView, LoadingView } from '@/ui/states'
import { SheetNote } from '../settings/pieces'
import { archiveQuestions } from './archiveDialogs'
import styles from './ConversationArchivesSheet.module.css'
import { type ArchivesInput, createConversationArchives } from './conversationArchives'
import { summarizePersona } from './personaSummary'

/**
 * These must be names of methods in `ArchivesHolder`, because `openMenu` uses the answer as a key.
 * A new action needs a method of the same name that takes an archive.
 */
type MenuAction = 'rename' | 'changePersona' | 'remove'

interface MenuRowProps {
  icon: IconName
  label: string
  note?: string
  /**
   * Only changes the look. The row can still be tapped, and `remove` then explains in a toast why
   * the open archive can't be deleted.
   */
  faded?: boolean
  onTap: () => void
  testId: string
}

const MenuRow = ({ icon, label, note, faded, onTap, testId }: MenuRowProps) => (
  <button
    type="button"
    className={styles.menuRow}
    data-faded={faded ? '' : undefined}
    data-testid={testId}
    onClick={onTap}
  >
    <Icon name={icon} size={20} />
    <span>
      {label}
      {note && <small>{note}</small>}
    </span>
  </button>
)

const openArchiveMenu = ({ name, isActive, source }: ConversationArchive) =>
  showAppSheet<MenuAction>(({ close }) => (
    <AppBottomSheet title={name}>
      <MenuRow icon="edit" label="改名" onTap={() => close('rename')} testId="archive-menu-rename" />
      <MenuRow
        icon="person_outline"
        label="档案人设"
        note={readSavePersona(source).custom ? '这个档案单独设了人设' : '跟随专属 / 全局人设，可以单独设置'}
        onTap={() => close('changePersona')}
        testId="archive-menu-persona"
      />
      <MenuRow
        icon="delete_outline"
        label={isActive ? '删除（正在聊的不能删）' : '删除'}
        faded={isActive}
        onTap={() => close('remove')}
        testId="archive-menu-delete"
      />
    </AppBottomSheet>
  ))

interface ArchiveRowProps {
  archive: ConversationArchive
  onOpen: () => void
  onMore: () => void
}

/**
 * The open conversation can't be opened again, so its main button is disabled, but its menu still
 * works for the name and the persona.
 */
function ArchiveRow({ archive, onOpen, onMore }: ArchiveRowProps) {
  const { id, name, messageCount, createdAt, isActive, source } = archive
  const persona = summarizePersona(readSavePersona(source))
  // Keeps the ten characters of the date from an ISO time. An empty date is filtered out, or the
  // line would end with a separator.
  const facts = [`${messageCount} 条消息`, createdAt.slice(0, 10)].filter(Boolean)
  return (
    <li className={styles.row} data-active={isActive ? '' : undefined}>
      <button type="button" className={styles.main} disabled={isActive} onClick={onOpen}>
        <span className={styles.words}>
          <strong>{name}</strong>
          <span>{facts.join(' · ')}</span>
          {persona && <span>{persona}</span>}
        </span>
        {isActive ? <span className={styles.badge}>进行中</span> : <Icon name="chevron_right" size={20} />}
      </button>
      <IconButton icon="more_horiz" size={20} label={`${name}：更多`} onTap={onMore} testId={`archive-more-${id}`} />
    </li>
  )
}

function ConversationArchivesSheet({ onClose, ...input }: ArchivesInput & { onClose: () => void }) {
  // The initializer runs once per sheet. An object created on every render would lose the list and
  // the flags of running requests, and the effect below would load again each time. It also keeps
  // the input of the first render.
  const [archives] = useState(() =>
    createConversationArchives(
      {
        ...input,
        // Stands after the spread, so it replaces the callback of the input. The sheet closes
        // first, and then the chat is told to reload.
        onConversationChanged() {
          onClose()
          input.onConversationChanged()
        },
      },
      archiveQuestions,
    ),
  )
  // A list that is already there stays visible while it loads again, so `loading` shows the
  // spinner only if the list is empty. `switching` hides the rows in any case, so no other archive
  // can be tapped meanwhile.
  const { archives: list, loading, failed, creating, switching } = useHolder(archives.state)
  // `void` drops the promise, because an effect may only return a cleanup function or nothing.
  useEffect(() => void archives.load(), [archives])

  const openMenu = async (archive: ConversationArchive) => {
    const action = await openArchiveMenu(archive)
    // The menu can close without a choice, and then nothing is called.
    if (action) await archives[action](archive)
  }
  return (
    <FormSheet title="对话档案" onClose={onClose} testId="archives-sheet">
      {switching || (loading && list.length === 0) ? (
        <div className={styles.room}>
          <LoadingView label={switching ? '正在切换对话…' : undefined} />
        </div>
      ) : failed ? (
        <LoadErrorView compact title="档案读取失败" onRetry={() => void archives.load()} />
      ) : (
        <>
          <PrimaryButton
            label="开启新对话"
            busy={creating}
            busyLabel="开启中…"
            onTap={() => void archives.startNew()}
            testId="archive-new"
          />
          <SheetNote text="开启新对话后，旧对话封存为档案——可随时切回继续聊，也可以只回看；每个档案拥有独立的上下文和永久记忆。" />
          {list.length === 0 && <p className={styles.empty}>还没有封存的档案</p>}
          <ul className={styles.list}>
            {list.map((archive, place) => (
              <ArchiveRow
                key={archive.id || `${place}`}
                archive={archive}
                onOpen={() => void archives.open(archive)}
                onMore={() => void openMenu(archive)}
              />
            ))}
          </ul>
        </>
      )}
    </FormSheet>
  )
}

/**
 * The caller learns of changes through the callbacks in the input, not through a result of the
 * sheet.
 */
export const openConversationArchives = (input: ArchivesInput) =>
  showAppSheet(({ close }) => <ConversationArchivesSheet {...input} onClose={close} />)
