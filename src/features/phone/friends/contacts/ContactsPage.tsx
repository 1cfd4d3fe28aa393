/*
 * Shows the friends and groups of the user below a search field, along with links to the discovery
 * and request pages. The data comes from the shared `contacts` holder, which `refresh` updates for
 * the page, on a pull and after a navigation that started here. Searching needs no request,
 * because it filters the contacts that are already loaded. An empty query leads to `AllContacts`
 * and any other to `FoundContacts`; both use the same row components and open their targets
 * through `openAside`.
 */
import { type ReactNode, useMemo, useState } from 'react'
import { useLoaded } from '@/core/holders'
import { router, usePageHolder } from '@/core/router'
import { introduce } from '@/shared/microChat/header/headers'
import { MicroChatTabBar } from '@/shared/microChat/MicroChatTabBar'
import type { MicroChatFriend } from '@/shared/microChat/records/contacts'
import { tellFailure } from '@/ui/feedback'
import { closeKeyboardOnDrag } from '@/ui/form/closeKeyboardOnDrag'
import { PageFrame } from '@/ui/PageFrame'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { EmptyStateView } from '@/ui/states'
import { UnloadedView } from '@/ui/UnloadedView'
import { SearchField } from '../pieces/SearchField'
import styles from './ContactsPage.module.css'
import { type Contacts, contacts, searchContacts } from './contacts'
import { EntryCards, FriendRows, GroupRows, NoRowsCard } from './rows'

/** If nothing was loaded yet, the page itself shows the error. */
async function refresh() {
  await contacts.refresh()
  // The outcome is read from the state once the refresh has ended. If there is a value, the page
  // goes on showing the list, so the failure would go unnoticed without a message.
  const { error, value } = contacts.state.get()
  if (error && value) tellFailure(error, '获取联系人列表失败')
}

/**
 * Takes the same arguments as `router.push`. The refresh waits until the promise of the push has
 * resolved, and is skipped if that promise rejects.
 */
async function openAside(...target: Parameters<typeof router.push>) {
  await router.push(...target)
  void refresh()
}

/** The friends and groups of the messenger. */
export default function ContactsPage() {
  usePageHolder(() => void refresh())
  const { value } = useLoaded(contacts)
  // Keeps the text exactly as typed. It is trimmed only where it is used, so a space typed before
  // the next word stays in the field, and a query of nothing but spaces still shows all contacts.
  const [query, setQuery] = useState('')
  return (
    <PageFrame title="通讯录" fixed footer={<MicroChatTabBar tab="contacts" />} testId="contacts-page">
      <div className={styles.search}>
        <SearchField
          value={query}
          onChange={setQuery}
          hint="搜索智能体好友、群聊"
          staysOpen
          testId="sim-qq-contact-search-field"
        />
      </div>
      {value ? (
        <ScrollArea className={styles.area} onRefresh={refresh} area={closeKeyboardOnDrag}>
          {query.trim() ? <FoundContacts contacts={value} query={query.trim()} /> : <AllContacts contacts={value} />}
        </ScrollArea>
      ) : (
        <UnloadedView holder={contacts} failedText="获取联系人列表失败" />
      )}
    </PageFrame>
  )
}

interface SectionProps {
  title: string
  /**
   * The finished text, such as "共 3 个", because the wording differs between the sections.
   */
  count: string
  children: ReactNode
}

const Section = ({ title, count, children }: SectionProps) => (
  <section className={styles.section}>
    <header className={styles.heading}>
      <h2>{title}</h2>
      <span>{count}</span>
    </header>
    {children}
  </section>
)

/**
 * The friend's record is handed to `introduce` before the navigation starts, since the route
 * itself only carries the `agentId`.
 */
function openFriend(friend: MicroChatFriend) {
  introduce(friend)
  void openAside('/dezIVChat', friend.agentId)
}
/**
 * Groups have no such step: their name travels in the route next to the id.
 */
const openGroup = (id: string, name: string) => void openAside('/dezIVGroup', { group_id: id, group_name: name })

/**
 * Both sections stay visible when they are empty, with a card in place of the rows that tells the
 * user how to fill them.
 */
const AllContacts = ({ contacts: { friends, groups } }: { contacts: Contacts }) => (
  <>
    <EntryCards
      onDiscover={() => void openAside('/dezIVAgentDiscover')}
      onRequests={() => void openAside('/dezIVVerifyMessages')}
    />
    <Section title="我的群聊" count={`共 ${groups.length} 个`}>
      {groups.length > 0 ? (
        <GroupRows groups={groups} onOpen={openGroup} />
      ) : (
        <NoRowsCard icon="groups" title="暂无群聊" hint="创建群聊后会显示在这里" />
      )}
    </Section>
    <Section title="我的智能体好友" count={`已添加 ${friends.length} 位`}>
      {friends.length > 0 ? (
        <FriendRows friends={friends} onOpen={openFriend} />
      ) : (
        <NoRowsCard icon="person_add_alt_1" title="暂无智能体好友" hint="去智能体广场添加新的聊天伙伴吧" />
      )}
    </Section>
  </>
)

function FoundContacts({ contacts, query }: { contacts: Contacts; query: string }) {
  // Filters again only when the contacts or the query change, not on each render.
  const { friends, groups } = useMemo(() => searchContacts(contacts, query), [contacts, query])
  if (friends.length + groups.length === 0)
    return <EmptyStateView icon="search_off" title={`没有找到“${query}”`} testId="sim-qq-contact-search-empty" />
  // A section without matches is left out. With no groups and two friends found, only "智能体好友"
  // appears, with "2 个结果".
  return (
    <>
      {groups.length > 0 && (
        <Section title="群聊" count={`${groups.length} 个结果`}>
          <GroupRows groups={groups} onOpen={openGroup} />
        </Section>
      )}
      {friends.length > 0 && (
        <Section title="智能体好友" count={`${friends.length} 个结果`}>
          <FriendRows friends={friends} onOpen={openFriend} />
        </Section>
      )}
    </>
  )
}
