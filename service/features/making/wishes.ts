/*
 * Keeps a board of feature wishes in memory and serves routes to list, add, support and delete
 * them. The routes share the array `wishes`, which is filled from samples at registration and
 * isn't stored elsewhere by this code. Requests with an id go through `find`, which ends them with
 * a 404 when the wish is gone. `describe` shapes a wish for the person who asks, so `supported`
 * and `mine` differ between users.
 */
import { writeChinaTime } from '@/core/chinaTime'
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { describeFrame } from '../../shared/describeFrame'
import { describeTitle } from '../../shared/describeTitle'
import type { Person } from '../../world/records'
import { SAMPLE_WISHES } from '../../world/sampleWishes'

interface Wish {
  readonly id: string
  readonly authorId: string
  readonly category: string
  readonly title: string
  readonly content: string
  readonly status: string
  readonly reply?: string
  /**
   * Ids of the users who support the wish. `readonly` protects only the reference: the support
   * route changes this set in place.
   */
  readonly supporters: Set<string>
  /** The number of invented supporters. */
  readonly others: number
  readonly createdAt: number
}

/** A board of wishes for new features. Supporting a wish a second time withdraws the support. */
export default function addWishes({ get, post, delete: remove, state, now }: Service) {
  // `hoursAgo` and `author` are taken out of the sample, and the rest is copied as it is. With
  // `hoursAgo` 48, `createdAt` lies 172,800,000 ms before registration.
  const wishes: Wish[] = SAMPLE_WISHES.map(({ hoursAgo, author, ...sketch }) => ({
    ...sketch,
    id: state.nextId(),
    authorId: author,
    supporters: new Set<string>(),
    createdAt: now() - hoursAgo * 3_600_000,
  }))
  // Real and invented supporters together: 2 ids in the set and 40 others give 42.
  const countOf = ({ supporters, others }: Wish) => supporters.size + others
  const find = (id: string | undefined) => {
    const wish = wishes.find((one) => one.id === id)
    if (!wish) throw refuse(404, '这条愿望已经不在展板上了')
    return wish
  }

  function describe(wish: Wish, user: Person) {
    // The author may be missing from `state.people`; name and picture then become empty strings.
    const author = state.people.get(wish.authorId)
    const { avatar_frame_key, avatar_frame_url } = describeFrame(author)
    const title = describeTitle(author)
    return {
      id: wish.id,
      userId: wish.authorId,
      userName: author?.name ?? '',
      avatarUrl: author?.avatarUrl ?? '',
      avatarFrameKey: avatar_frame_key,
      avatarFrameUrl: avatar_frame_url,
      titleCode: title?.title_code ?? null,
      category: wish.category,
      title: wish.title,
      content: wish.content,
      status: wish.status,
      officialReply: wish.reply ?? null,
      officialReplyTime: wish.reply ? writeChinaTime(wish.createdAt + 86_400_000) : null,
      createTime: writeChinaTime(wish.createdAt),
      supportCount: countOf(wish),
      supported: wish.supporters.has(user.id),
      mine: wish.authorId === user.id,
    }
  }

  const paging = { page: 'int', page_size: 'int', sort: 'text', category: 'text?' } as const
  get('/feature-wishes', { query: paging }, ({ user, query: { page, page_size: size, sort, category } }) => {
    // The category is filtered first, so that paging and `hasMore` count only matching wishes.
    // `toSorted` returns a copy and leaves the order of `wishes` alone. A `sort` other than
    // POPULAR means newest first.
    const shown = wishes
      .filter((wish) => !category || wish.category === category)
      .toSorted((one, other) => (sort === 'POPULAR' ? countOf(other) - countOf(one) : other.createdAt - one.createdAt))
    // Pages count from 1. Page 2 with size 10 takes the places 10 to 19, and `hasMore` needs at
    // least 21 matches.
    return {
      items: shown.slice((page - 1) * size, page * size).map((wish) => describe(wish, user)),
      page,
      pageSize: size,
      hasMore: shown.length > page * size,
    }
  })
  post('/feature-wishes', { body: { category: 'text', title: 'text', content: 'text' } }, ({ user, body }) => {
    const wish = { ...body, id: state.nextId(), authorId: user.id, status: 'OPEN', others: 0, createdAt: now() }
    // The new wish starts without supporters, not even its author. The answer is built from the
    // stored object, because the local `wish` has no `supporters`.
    wishes.unshift({ ...wish, supporters: new Set() })
    return describe(find(wish.id), user)
  })
  post('/feature-wishes/:id/support', ({ user, params }) => {
    const wish = find(params.id)
    // `delete` returns true only if the id was in the set. So one call both withdraws existing
    // support and tells whether it must be added instead.
    if (!wish.supporters.delete(user.id)) wish.supporters.add(user.id)
    return { supported: wish.supporters.has(user.id), supportCount: countOf(wish) }
  })
  remove('/feature-wishes/:id', ({ user, params }) => {
    const wish = find(params.id)
    if (wish.authorId !== user.id) throw refuse(403, '只能移除自己的愿望')
    // `find` returned an element of this very array, so `indexOf` can't give -1, which would make
    // `splice` remove the last wish.
    wishes.splice(wishes.indexOf(wish), 1)
  })
}
