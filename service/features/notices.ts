import { refuse } from '../answers'
import type { Service } from '../server'

const HOUR = 3_600_000

interface SystemNotice {
  id: string
  type: string
  title: string
  text: string
  images?: string[]
  hoursAgo: number
  isRead: boolean
}

/** What the service tells a person: banners, system messages, who commented, liked and followed. */
export default function addNotices(service: Service) {
  const { state, now } = service

  const writeTime = (hoursAgo: number) => new Date(now() - hoursAgo * HOUR).toISOString()

  service.get('/model/banners', () => [
    { id: 1, image_url: '', jump_type: 'ROUTE', jump_value: '/userGuide' },
    { id: 2, image_url: '/media/banners/harbour-festival.jpg', jump_type: 'ROUTE', jump_value: '/stories' },
    { id: 3, image_url: '/media/banners/summer-letters.jpg', jump_type: 'AGENT', jump_value: '10001' },
    { id: 4, image_url: '', jump_type: 'ROUTE', jump_value: '/featureWishes' },
    {
      id: 5,
      image_url: '/media/banners/next-year.jpg',
      jump_type: 'ROUTE',
      jump_value: '/store',
      min_app_version: '99.0',
    },
  ])

  /** Everybody starts with the same system messages and reads them for themselves. */
  const systemNotices = new Map<string, SystemNotice[]>()
  const noticesOf = (userId: string): SystemNotice[] => {
    const known = systemNotices.get(userId)
    if (known) return known
    const fresh = firstNotices()
    systemNotices.set(userId, fresh)
    return fresh
  }

  service.get('/message/getSystemMessageList', ({ user }) => ({
    un_read: noticesOf(user.id).filter((notice) => !notice.isRead).length,
  }))

  service.get('/notice/getSystemNoticePage', { query: { page: 'int', page_size: 'int' } }, ({ user, query }) => {
    const all = noticesOf(user.id)
    const start = query.page * query.page_size
    return {
      list: all.slice(start, start + query.page_size).map(({ hoursAgo, isRead, text, ...notice }) => ({
        ...notice,
        dcription: text,
        create_time: writeTime(hoursAgo),
        has_read: isRead,
      })),
      hasMore: start + query.page_size < all.length,
    }
  })

  service.post('/notice/readOne', { query: { id: 'id' } }, ({ user, query }) => {
    const notice = noticesOf(user.id).find((each) => each.id === query.id)
    if (!notice) throw refuse(404, '消息不存在')
    notice.isRead = true
  })

  service.post('/notice/readAll', ({ user }) => {
    for (const notice of noticesOf(user.id)) notice.isRead = true
  })

  /** Comments on the person's posts by others, newest first. */
  const readComments = new Set<string>()
  const commentsFor = (userId: string) =>
    [...state.posts.values()]
      .filter((post) => post.authorId === userId)
      .flatMap((post) => post.comments.map((comment) => ({ post, comment })))
      .filter(({ comment }) => comment.authorId !== userId)
      .sort((a, b) => b.comment.createdAt - a.comment.createdAt)

  service.get('/user/getCommentNotice', ({ user }) =>
    commentsFor(user.id).map(({ post, comment }) => ({
      id: comment.id,
      user_id: comment.authorId,
      user_name: state.people.get(comment.authorId)?.name,
      avatar_url: state.people.get(comment.authorId)?.avatarUrl,
      content: comment.text,
      target_id: post.id,
      create_time: new Date(comment.createdAt).toISOString(),
      has_read: readComments.has(comment.id),
    })),
  )

  service.post('/user/readAllCommentNotice', ({ user }) => {
    for (const { comment } of commentsFor(user.id)) readComments.add(comment.id)
  })

  service.get('/notice/getLikeNotice', { query: { page: 'int' } }, ({ user, query }) =>
    [...state.posts.values()]
      .filter((post) => post.authorId === user.id)
      .flatMap((post) => [...post.likedBy].map((liker) => ({ post, liker: state.people.get(liker) })))
      .slice(query.page * 20, (query.page + 1) * 20)
      .map(({ post, liker }) => ({
        id: `${post.id}-${liker?.id}`,
        type: 'POST',
        user_id: liker?.id,
        user_name: liker?.name ?? '已注销用户',
        avatar_url: liker?.avatarUrl,
        user_deleted: !liker,
        content: post.text,
        create_time: new Date(post.createdAt).toISOString(),
        target_id: post.id,
        target_type: 'POST',
        target_available: true,
      })),
  )

  service.get('/notice/getFollowNotice', ({ user }) =>
    [...state.people.values()]
      .filter((person) => person.follows.has(user.id))
      .map((person) => ({
        concern_id: `${person.id}-${user.id}`,
        user_id: person.id,
        user_name: person.name,
        avatar_url: person.avatarUrl,
        user_deleted: false,
        has_concern: user.follows.has(person.id),
      })),
  )

  service.get('/message/getChatUnreadList', ({ user }) =>
    state.chats
      .filter((chat) => chat.userId === user.id && chat.unread > 0)
      .map((chat) => ({ model_id: chat.agentId, unread: chat.unread, type: 0 })),
  )

  service.post('/message/markChatRead', { body: { model_id: 'id' } }, ({ user, body }) => {
    for (const chat of state.chats) if (chat.userId === user.id && chat.agentId === body.model_id) chat.unread = 0
  })
}

const firstNotices = (): SystemNotice[] => [
  {
    id: '70006',
    type: 'text',
    title: '海港节开始了',
    text: '这个周末，故事里的每座城市都会放烟火。去「故事」里看看谁在等你。',
    hoursAgo: 2,
    isRead: false,
  },
  {
    id: '70005',
    type: 'agent_review:1:10001',
    title: '智能体审核通过',
    text: '你创建的「沈砚」已通过审核，现在大家都能找到他了。',
    hoursAgo: 9,
    isRead: false,
  },
  {
    id: '70004',
    type: 'text',
    title: '签到奖励已到账',
    text: '连续签到七天，80 能量已放进你的账户。',
    hoursAgo: 30,
    isRead: true,
  },
  {
    id: '70003',
    type: 'image',
    title: '夏日来信',
    text: '收集三张信纸，写一封会迟到的信。',
    hoursAgo: 54,
    isRead: true,
  },
  {
    id: '70002',
    type: 'content_report_result:REJECT:未发现违规内容',
    title: '举报处理结果',
    text: '我们看过了你举报的评论，没有发现违规内容。谢谢你帮大家留意。',
    hoursAgo: 80,
    isRead: true,
  },
  {
    id: '70001',
    type: 'text',
    title: '欢迎来到澜汀',
    text: '先去认识几位新朋友吧，他们都很想听你说说今天。',
    hoursAgo: 200,
    isRead: true,
  },
]
