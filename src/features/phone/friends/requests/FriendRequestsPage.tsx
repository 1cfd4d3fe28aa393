/*
 * Lists the friend requests that the user has sent, each as a card with its state, texts and time.
 * `createRequestList` wraps the fetch in a paged holder, which `PagedList` shows along with the
 * empty and failed views, and which the page frame refreshes. The cards only display: a tap shows
 * the agent's name in a toast. Labels and outcome texts are looked up by the request's state, so
 * the cards hold no rules about states except for the extra line of a refusal.
 */
import { apiErrorTextOr } from '@/core/api'
import { pagedHolder } from '@/core/pagedHolder'
import { usePageHolder } from '@/core/router'
import { AgentAvatar } from '@/shared/avatars/AgentAvatar'
import { Tappable } from '@/ui/buttons'
import { showToast } from '@/ui/feedback'
import { Icon } from '@/ui/Icon'
import { PagedList } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { EmptyStateView, LoadErrorView } from '@/ui/states'
import { fetchFriendRequests } from '../api'
import { STRANGER_LOOK } from '../pieces/strangerLook'
import styles from './FriendRequestsPage.module.css'
import { describeRefusal, type FriendRequest, formatRequestTime, OUTCOMES, type RequestState } from './friendRequest'

/**
 * Kept outside the component, so `usePageHolder` gets the same function at each render.
 */
const createRequestList = () =>
  pagedHolder({
    // The service's answer is taken as the whole list, so the first page is also the last one.
    load: async () => ({ items: await fetchFriendRequests(), hasMore: false }),
    // The request's id, not the agent's: the same agent can appear several times, once for each
    // request.
    keyOf: ({ id }: FriendRequest) => id,
  })

/** The friend requests that the user has sent, and their outcomes. */
export default function FriendRequestsPage() {
  // `PagedList` and the frame's `onRefresh` share this one list, so a refresh changes the rows on
  // screen.
  const list = usePageHolder(createRequestList)
  return (
    <PageFrame title="验证消息" onRefresh={list.refresh}>
      <PagedList
        list={list}
        end=""
        empty={<EmptyStateView icon="mark_email_read" title="暂无验证消息" message="你发送过的好友申请会显示在这里" />}
        failed={(error, retry) => <LoadErrorView message={apiErrorTextOr(error, '获取验证消息失败')} onRetry={retry} />}
      >
        {(requests) => (
          <ul className={styles.list}>
            {requests.map((request) => (
              <li key={request.id}>
                <RequestCard request={request} />
              </li>
            ))}
          </ul>
        )}
      </PagedList>
    </PageFrame>
  )
}

/**
 * The record type demands a label for each state, so a new `RequestState` without one doesn't
 * compile.
 */
const TAGS: Readonly<Record<RequestState, string>> = { waiting: '等待验证', added: '已添加', rejected: '被拒绝' }

/**
 * Takes the whole request, because `describeRefusal` and `formatRequestTime` read fields of it
 * that the card doesn't unpack.
 */
function RequestCard({ request }: { request: FriendRequest }) {
  // Empty texts are handled differently: without `words` a placeholder is shown, without `remark`
  // the line is left out.
  const { name, avatarUrl, words, remark, state } = request
  return (
    <Tappable className={styles.card} onTap={() => showToast(name)}>
      <AgentAvatar src={avatarUrl} name={name} size={54} {...STRANGER_LOOK} />
      <span className={styles.body} data-state={state}>
        <span className={styles.head}>
          <b>{name}</b>
          <em>{TAGS[state]}</em>
        </span>
        <span className={styles.words}>{words || '未填写验证信息'}</span>
        {remark && (
          <span className={styles.remark}>
            <Icon name="edit_note" size={16} />
            <span>备注：{remark}</span>
          </span>
        )}
        {state === 'rejected' && (
          <span className={styles.refusal}>
            <Icon name="error_outline" size={16} />
            <span>{describeRefusal(request)}</span>
          </span>
        )}
        <span className={styles.outcome}>
          <i />
          <span>{OUTCOMES[state]}</span>
          <time>{formatRequestTime(request)}</time>
        </span>
      </span>
    </Tappable>
  )
}
