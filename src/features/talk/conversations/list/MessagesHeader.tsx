/*
 * Switches the top of the messages tab between a title with two buttons and a search field.
 * Whether the search is on, and its text, live in the conversation list and not here, so other
 * components can read or close the same search. The header itself remembers just how often it was
 * mounted, to mark its first appearance for the styles.
 */
import { useState } from 'react'
import { useHolder } from '@/core/holders'
import { router, usePageMemory } from '@/core/router'
import { haptic } from '@/platform/phone'
import { ActionButton, TextButton } from '@/ui/buttons'
import { CrossFade } from '@/ui/CrossFade'
import { TextInput } from '@/ui/form/TextInput'
import { Icon, type IconName } from '@/ui/Icon'
import type { ConversationList } from './conversationList'
import styles from './MessagesHeader.module.css'

/**
 * An object and not a bare number, because the header increases the count in place within the
 * page's memory.
 */
const makeVisits = () => ({ count: 0 })

const CircleIconButton = ({ icon, label, onTap }: { icon: IconName; label: string; onTap: () => void }) => (
  <ActionButton label={label} title={label} className={styles.circle} onTap={onTap}>
    <Icon name={icon} size={20} />
  </ActionButton>
)

/** The title or the search field. */
export function MessagesHeader({ list }: { list: ConversationList }) {
  // The field takes the focus by itself just while `query` is empty. Coming back to a search with
  // text in it leaves the focus alone.
  const { isOn, query } = useHolder(list.search)
  const visits = usePageMemory(makeVisits)
  // The initializer of `useState` runs when the header mounts, not when it renders again, so
  // typing doesn't count as a visit. The first mount reads 0 and gives true, the second reads 1
  // and gives false.
  const [isFirst] = useState(() => visits.count++ === 0)
  const toggle = () => {
    haptic('light')
    list.toggleSearch()
  }
  return (
    <header className={styles.header} data-first={isFirst ? '' : undefined}>
      <CrossFade name={isOn ? 'bar' : 'title'} ms={280}>
        {isOn ? (
          <div className={styles.content}>
            <div className={styles.field}>
              <Icon name="search" size={18} color="var(--text-dim)" />
              <TextInput
                value={query}
                onChange={list.searchFor}
                hint="搜索聊天或角色"
                label="搜索聊天或角色"
                enterKeyHint="search"
                wholeWords
                autoFocus={query === ''}
                onSubmit={() => (document.activeElement as HTMLElement | null)?.blur()}
                className={styles.input}
              />
            </div>
            <TextButton label="取消" color="var(--accent-light)" onTap={toggle} />
          </div>
        ) : (
          <div className={styles.content}>
            <h1 className={styles.title}>消息</h1>
            <CircleIconButton icon="search" label="搜索" onTap={toggle} />
            <CircleIconButton icon="add" label="找人聊天" onTap={() => void router.push('/searchPage')} />
          </div>
        )}
      </CrossFade>
    </header>
  )
}
