/*
 * Draws the page on which the user chooses agents and creates a group with them. One group object
 * belongs to the page and is passed to its parts, which subscribe to the values they need and call
 * its methods on a tap. The search only narrows the visible list; the choice is kept separately,
 * so chosen agents stay chosen when they don't match. The limit and the request itself are handled
 * by the group object, not here.
 */
import { useHolder, useLoaded } from '@/core/holders'
import { router, usePageHolder } from '@/core/router'
import { ActionButton, IconButton } from '@/ui/buttons'
import { closeKeyboardOnDrag } from '@/ui/form/closeKeyboardOnDrag'
import { Icon } from '@/ui/Icon'
import { SearchField } from '@/ui/SearchField'
import { EmptyStateView, LoadErrorView, LoadingView } from '@/ui/states'
import { MOST_MEMBERS } from '../group'
import { AgentRow } from './AgentRow'
import { ChosenStrip } from './ChosenStrip'
import styles from './CreateGroupPage.module.css'
import { createNewGroup, findMembers, type NewGroup, nameNewGroup } from './newGroup'

export default function CreateGroupPage() {
  // Kept for the life of the page, so the choice and the search text survive each new render.
  const group = usePageHolder(createNewGroup)
  // The page itself subscribes to the choice alone. The search text is read further down, so
  // typing doesn't render the header and the footer again.
  const count = useHolder(group.chosenIds).length
  return (
    <div className={styles.page} data-testid="create-group">
      <header className={styles.bar}>
        <IconButton icon="arrow_back_ios_new" size={20} label="返回" onTap={() => void router.back()} />
        <div className={styles.heading}>
          <h1>创建群聊</h1>
          <p>
            已选 {count}/{MOST_MEMBERS}
          </p>
        </div>
        <button type="button" className={styles.clear} disabled={count === 0} onClick={group.clear}>
          清空
        </button>
      </header>
      <main className={styles.body} {...closeKeyboardOnDrag}>
        <Hero count={count} />
        <GroupSearch group={group} />
        <ChosenStrip group={group} />
        <Friends group={group} />
      </main>
      <CreateBar group={group} />
    </div>
  )
}

const Hero = ({ count }: { count: number }) => (
  <section className={styles.hero}>
    <span className={styles.emblem}>
      <Icon name="groups" size={30} />
    </span>
    <div className={styles.heroWords}>
      <h2>选择智能体好友</h2>
      <p>创建一个最多 {MOST_MEMBERS} 位智能体参与的群聊</p>
      <span className={styles.pill}>
        已选择 {count} / {MOST_MEMBERS}
      </span>
    </div>
  </section>
)

const GroupSearch = ({ group }: { group: NewGroup }) => (
  <SearchField
    value={useHolder(group.query)}
    onChange={group.query.set}
    hint="搜索已添加的智能体"
    wholeWords
    className={styles.search}
    testId="create-group-search"
  />
)

function Friends({ group }: { group: NewGroup }) {
  // The value can be missing because it is still loading or because loading has failed; `drawList`
  // tells the two apart.
  const { value, loading, error } = useLoaded(group.friends)
  const chosenIds = useHolder(group.chosenIds)
  const query = useHolder(group.query)
  // A blank search returns the whole list. Until the friends have loaded, the empty list stands in
  // for them.
  const shown = findMembers(value ?? [], query)
  const drawList = () => {
    // The error view is only for a list that has never loaded. If there are friends from an
    // earlier load, they stay visible despite the error.
    if (!value && error)
      return (
        <LoadErrorView
          compact
          title="加载真实智能体失败"
          retryLabel="重试"
          onRetry={() => void group.friends.refresh()}
        />
      )
    if (!value) return <LoadingView />
    // Reached only with a loaded list, so it means that no friend matches or that the user has
    // none. The message covers both cases.
    if (shown.length === 0)
      return (
        <EmptyStateView
          compact
          icon="person_search"
          color="#07c160"
          title="没有找到智能体"
          message="换个关键词试试，或先去发现页添加更多智能体"
        />
      )
    // Counts the chosen agents, not the visible ones, so a search doesn't change whether the group
    // is full.
    const isFull = chosenIds.length >= MOST_MEMBERS
    return (
      <ul className={styles.list}>
        {shown.map((friend) => {
          // In a full group the chosen rows aren't faded, since a tap on them still removes the
          // agent and makes room for another.
          const isChosen = chosenIds.includes(friend.agentId)
          return (
            <li key={friend.agentId}>
              <AgentRow
                friend={friend}
                isChosen={isChosen}
                isFaded={isFull && !isChosen}
                onTap={() => group.toggle(friend.agentId)}
              />
            </li>
          )
        })}
      </ul>
    )
  }
  return (
    <section>
      <header className={styles.section}>
        <h2>已添加的智能体</h2>
        <span>{value ? `${shown.length} 位` : loading ? '加载中' : ''}</span>
      </header>
      {drawList()}
    </section>
  )
}

function CreateBar({ group }: { group: NewGroup }) {
  // The friends are needed here, not just the ids, because the preview shows the name that
  // `create` will give the group. Without a chosen friend the button gets no tap handler.
  const chosen = group.chosenOf(useHolder(group.chosenIds))
  // True from the start of `create` until it has succeeded or failed. `create` also checks it, so
  // a second tap sends nothing.
  const isCreating = useHolder(group.creating)
  return (
    <footer className={styles.foot}>
      <div className={styles.preview}>
        <strong>{chosen.length > 0 ? nameNewGroup(chosen) : '未选择智能体'}</strong>
        <span>
          已选 {chosen.length}/{MOST_MEMBERS}
        </span>
      </div>
      <ActionButton
        label="创建群聊"
        className={styles.create}
        busy={isCreating}
        testId="create-group-button"
        onTap={chosen.length > 0 ? () => void group.create() : undefined}
      >
        创建群聊
      </ActionButton>
    </footer>
  )
}
