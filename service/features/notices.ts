/*
 * Answers requests for banners, system notices and unread chat counts. Each user gets a private
 * copy of the built-in notice table on the first request that needs it. The routes that list,
 * count and mark notices reach that copy through noticesOf, so a read mark set by one of them
 * shows in the next answer of the others. Unread chats are kept apart from this, as counters on
 * the chats of the shared state.
 */
import { writeChinaTime } from '@/core/chinaTime'
import { refuse } from '../http/answers'
import type { Service } from '../server'

const HOUR = 3_600_000

interface SystemNotice {
  id: string
  type: string
  title: string
  text: string
  images?: string[]
  /**
   * Age in hours, with fractions allowed: 0.6 is 36 minutes. It becomes a time only when an answer
   * is written.
   */
  hoursAgo: number
  isRead: boolean
}

/** What the service tells a person: banners, system messages, unread chats. */
export default function addNotices(service: Service) {
  const { state, now } = service

  // Counts back from the moment of the request, so a notice keeps its age rather than its time.
  const writeTime = (hoursAgo: number) => writeChinaTime(now() - hoursAgo * HOUR)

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
    // firstNotices builds new objects, so a read mark for this user leaves the lists of others
    // alone. The list must be stored before it is returned, or the mark would be lost with the
    // next request.
    const fresh = firstNotices()
    systemNotices.set(userId, fresh)
    return fresh
  }

  /** The newest of them, and how many are unread. */
  service.get('/message/getSystemMessageList', ({ user }) => {
    // With an empty list newest is undefined, and the optional chaining below leaves the fields
    // undefined instead of failing.
    const [newest] = noticesOf(user.id)
    return {
      id: newest?.id,
      title: newest?.title,
      dcription: newest?.text,
      create_time: newest && writeTime(newest.hoursAgo),
      un_read: noticesOf(user.id).filter((notice) => !notice.isRead).length,
    }
  })

  service.get('/notice/getSystemNoticePage', { query: { page: 'int', page_size: 'int' } }, ({ user, query }) => {
    const all = noticesOf(user.id)
    // Pages count from 0. With 18 notices and a page size of 10, page 1 starts at 10 and returns
    // eight, and hasMore is false because 20 is not below 18.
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

  service.get('/message/getChatUnreadList', ({ user }) =>
    state.chats
      .filter((chat) => chat.userId === user.id && chat.unread > 0)
      .map((chat) => ({ model_id: chat.agentId, unread: chat.unread, type: 0 })),
  )

  service.post('/message/markChatRead', { body: { model_id: 'id' } }, ({ user, body }) => {
    for (const chat of state.chats) if (chat.userId === user.id && chat.agentId === body.model_id) chat.unread = 0
  })
}

/**
 * Keeps the order of the table, which runs from the newest to the oldest. The place gives both id
 * and read state: the first two rows become 70100 and 70099 and are unread, while the rows after
 * them start as read.
 */
const firstNotices = (): SystemNotice[] =>
  FIRST_NOTICES.map(([hoursAgo, type, title, text, ...images], place) => ({
    id: String(70_100 - place),
    type,
    title,
    text,
    images,
    hoursAgo,
    isRead: place > 1,
  }))

/** Hours ago, type, title, text, pictures. More than one page of them. */
const FIRST_NOTICES: [number, string, string, string, ...string[]][] = [
  [0.6, 'text', '海港节开始了', '这个周末，故事里的每座城市都会放烟火。去「故事」里看看谁在等你。'],
  [2, 'agent_review:1:10001', '智能体审核通过', '你创建的「沈砚」已通过审核，现在大家都能找到他了。'],
  [
    26,
    'image',
    '夏日来信',
    '收集三张信纸，写一封会迟到的信。',
    '/media/banners/summer-letters.jpg',
    '/media/banners/harbour-festival.jpg',
    '/media/banners/paper-boats.jpg',
  ],
  [30, 'text', '签到奖励已到账', '连续签到七天，80 能量已放进你的账户。'],
  [
    52,
    'agent_content_review:2:10003',
    '智能体内容检查结果',
    '有一句开场白需要修改。改好之后会自动重新检查，你也可以申请人工复审。',
  ],
  [
    80,
    'content_report_result:REJECT:10990',
    '举报处理结果',
    '我们看过了你举报的智能体，没有发现违规内容。谢谢你帮大家留意。',
  ],
  [101, 'image', '新的聊天背景', '「雨后的站台」已放进素材库。', '/media/banners/rainy-platform.jpg'],
  [120, 'text', '停机维护已结束', '聊天、语音和故事都恢复了。维护期间没有送出的消息还在输入框里。'],
  [150, 'text', '能量到账', '你邀请的朋友写下了第一句话，20 能量已放进你的账户。'],
  [200, 'text', '你的帖子上了精选', '「在海边等一封信」被放进了本周精选。'],
  [260, 'agent_review:1:10002', '智能体审核通过', '你修改的角色设定已通过审核。'],
  [320, 'text', '称号「守夜人」', '连续七个夜晚道过晚安，这个称号归你了。'],
  [400, 'text', '故事「雾港来信」有了新章节', '上次你停在灯塔的门前。'],
  [480, 'text', '社区公约更新', '我们把几条说得更清楚了：怎样标明内容由 AI 生成，怎样举报。'],
  [600, 'text', '头像框到期提醒', '「潮汐」头像框还有三天到期。'],
  [760, 'text', '语音通话来了', '想听听他们的声音？在聊天里点一下电话。'],
  [900, 'text', '新手任务完成', '三步都走完了，30 能量已放进你的账户。'],
  [1000, 'text', '欢迎来到澜汀', '先去认识几位新朋友吧，他们都很想听你说说今天。'],
]
