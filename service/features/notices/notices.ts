/*
 * Serves banners, system notices and unread chat counts. A user's notice list starts from fixed
 * sketches and stays in memory; noticesOf then adds checked agents, new agents of subscribed
 * authors and reviewed stories whenever a route asks for the list. Reading therefore changes
 * state: it stores notices and clears the review time of the stories it has reported. The marking
 * routes set isRead on the same stored objects.
 */
import { writeChinaTime } from '@/core/chinaTime'
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { finishReviews } from '../../shared/describeStory'
import { festivalLink } from '../../world/festivals'
import { isSample } from '../../world/makeWorld'
import type { Person } from '../../world/records'

const HOUR = 3_600_000

interface SystemNotice {
  id: string
  type: string
  title: string
  text: string
  images?: string[]
  at: number
  isRead: boolean
}

/** Banners, system notices, and the number of unread messages. */
export default function addNotices(service: Service) {
  const { state } = service
  // Taken once, so that the times of the sketches stand still while the service runs.
  const startedAt = service.now()

  service.get('/model/banners', () => [
    { id: 1, image_url: '', jump_type: 'ROUTE', jump_value: '/userGuide' },
    { id: 2, ...festivalLink('harbour-festival') },
    { id: 3, ...festivalLink('slow-letters') },
    { id: 4, image_url: '', jump_type: 'ROUTE', jump_value: '/featureWishes' },
    {
      id: 5,
      image_url: '/media/banners/next-year.jpg',
      jump_type: 'ROUTE',
      jump_value: '/store',
      min_app_version: '99.0',
    },
  ])

  /** Notices about reviews of the user's agents, and about new agents of authors to whom the user subscribes. */
  const agentNews = (user: Person) =>
    [...state.agents.values()]
      .filter(({ checkedAt = Infinity }) => checkedAt <= service.now())
      .flatMap((agent): SystemNotice[] => {
        // The filter above has dropped agents without checkedAt, because Infinity is never due.
        // The default 0 here merely satisfies the type.
        const { id, name, authorId, status, checkedAt = 0 } = agent
        const notice = { at: checkedAt, isRead: false }
        // The time of subscribing, or undefined without a subscription. An agent is news if it has
        // no status and was created at that time or later, so subscribing does not bring up the
        // author's older agents.
        const since = user.subscriptions?.get(authorId)
        if (since !== undefined && !status && agent.createdAt >= since) {
          const text = `${state.people.get(authorId)?.name}发布了「${name}」，去广场的「最新」里看看吧。`
          return [{ ...notice, id: `new-${id}`, type: 'text', title: '你订阅的作者有新智能体', text }]
        }
        // What remains is about the user's own agents, and one still under review has no result to
        // tell.
        if (authorId !== user.id || status === 'REVIEWING') return []
        const [type, title, text] =
          status === 'REJECTED'
            ? ['agent_review', '智能体审核未通过', `「${name}」没有通过审核，点开可以看到原因。`]
            : ['agent_content_review', '智能体审核通过', `「${name}」已通过审核，现在大家都能遇见 TA。`]
        // The check time is part of the id, so another check of the same agent gives another
        // notice. A rejected agent 10042 gets the type agent_review:1:10042, the form that
        // OWN_NEWS uses too.
        return [{ ...notice, id: `check-${id}-${checkedAt}`, type: `${type}:1:${id}`, title, text }]
      })

  /** By user, because each has read different ones. */
  const systemNotices = new Map<string, SystemNotice[]>()
  // Creates the list on first use and puts later news at its front. It can run repeatedly, as it
  // does twice in the route for the newest notice, without adding the same news again.
  const noticesOf = (user: Person): SystemNotice[] => {
    const known = systemNotices.get(user.id) ?? firstNotices(user, startedAt)
    systemNotices.set(user.id, known)
    // agentNews builds its notices afresh each time, so the id tells whether one is already
    // stored. Keeping the stored one also keeps its read mark.
    for (const notice of agentNews(user)) if (!known.some(({ id }) => id === notice.id)) known.unshift(notice)
    // Must come before the loop, so that changes it makes to stories are reported in this same
    // call.
    finishReviews(state, service.now())
    for (const story of state.stories.values()) {
      if (story.authorId !== user.id || !story.reviewedAt) continue
      const [title, text] = story.reviewReason
        ? ['故事审核未通过', `《${story.title}》没有通过：${story.reviewReason}。`]
        : ['故事已发布', `《${story.title}》通过了审核，现在大家都能在「故事」里看到它。`]
      known.unshift({ id: state.nextId(), type: 'text', title, text, at: story.reviewedAt, isRead: false })
      // The notice has a new id from nextId, so an id cannot reveal a repeat here. Clearing the
      // time is what stops the next call from reporting the story again.
      story.reviewedAt = undefined
    }
    return known
  }

  /** The newest system notice, and the number of unread ones. */
  service.get('/message/getSystemMessageList', ({ user }) => {
    const [newest] = noticesOf(user)
    return {
      id: newest?.id,
      title: newest?.title,
      dcription: newest?.text,
      create_time: newest && writeChinaTime(newest.at),
      un_read: noticesOf(user).filter((notice) => !notice.isRead).length,
    }
  })

  service.get('/notice/getSystemNoticePage', { query: { page: 'int', page_size: 'int' } }, ({ user, query }) => {
    const all = noticesOf(user)
    const start = query.page * query.page_size
    return {
      list: all.slice(start, start + query.page_size).map(({ at, isRead, text, ...notice }) => ({
        ...notice,
        dcription: text,
        create_time: writeChinaTime(at),
        has_read: isRead,
      })),
      hasMore: start + query.page_size < all.length,
    }
  })

  service.post('/notice/readOne', { query: { id: 'id' } }, ({ user, query }) => {
    const notice = noticesOf(user).find((each) => each.id === query.id)
    if (!notice) throw refuse(404, '消息不存在')
    notice.isRead = true
  })

  service.post('/notice/readAll', ({ user }) => {
    for (const notice of noticesOf(user)) notice.isRead = true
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

const WELCOME: Sketch = [0, 'text', '欢迎来到澜汀', '先去认识几位新朋友吧，他们都很想听你说说今天。']

/** The news for all sample accounts, those about the user's own activity, and the welcome. */
function firstNotices(user: Person, startedAt: number): SystemNotice[] {
  const news = isSample(user) ? NEWS : []
  const own = user.id === '20001' ? OWN_NEWS : []
  const told = [...news, ...own].toSorted(([one], [other]) => one - other)
  return [...told, WELCOME].map((sketch, place) => {
    const [hoursAgo, type, title, text, ...images] = sketch
    // The welcome is recognised by identity and dated to the creation of the user; its 0 hours
    // would give the start of the service. A row of 2 hours lies 7,200,000 ms before that start.
    const at = sketch === WELCOME ? user.createdAt : startedAt - hoursAgo * HOUR
    return { id: String(70_100 - place), type, title, text, images, at, isRead: place > 1 }
  })
}

/** There are enough of them for more than one page. */
type Sketch = [hoursAgo: number, type: string, title: string, text: string, ...pictures: string[]]
const NEWS: readonly Sketch[] = [
  [0.6, 'text', '海港节的烟火', '这个周末，故事里的每座城市都会放烟火。去「故事」里看看谁在等你。'],
  [
    26,
    'image',
    '慢递来信',
    '收集三张信纸，写一封会迟到的信。',
    '/media/scenes/blossom-letter.jpg',
    '/media/scenes/sea-letter.jpg',
    '/media/scenes/snow-letter.jpg',
  ],
  [101, 'image', '雨后的站台', '这周的插画：雨停了，末班车还没有来。', '/media/banners/rainy-platform.jpg'],
  [120, 'text', '停机维护已结束', '聊天、语音和故事都恢复了。维护期间没有送出的消息还在输入框里。'],
  [400, 'text', '故事「长街第七号当铺」有了新章节', '当铺今晚多收了一样东西，等你去认。'],
  [480, 'text', '社区公约更新', '我们把几条说得更清楚了：怎样标明内容由 AI 生成，怎样举报。'],
  [760, 'text', '语音通话来了', '想听听他们的声音？在聊天里点一下电话。'],
]

/** News about what 晚风有信 has done. They must match her agents, posts and check-ins. */
const OWN_NEWS: readonly Sketch[] = [
  [2, 'agent_review:1:10001', '智能体审核通过', '你修改的「沈砚」已通过审核，现在大家看到的是新的他。'],
  [3, 'agent_review:1:10042', '智能体审核未通过', '「夜航船客」的头像需要更换，换好之后可以重新提交。'],
  [24, 'text', '签到奖励已到账', '连续签到第二天，30 能量已放进你的账户。'],
  [30, 'text', '你的帖子上了精选', '「傍晚的云」被放进了本周精选。'],
  [50, 'agent_review:1:10042', '智能体审核未通过', '「夜航船客」的介绍里出现了联系方式，改好之后可以重新提交。'],
  [52, 'agent_content_review:1:10041', '智能体内容检查结果', '「灯塔旧事」检查通过了。他还是只有你自己看得见。'],
  [
    80,
    'content_report_result:REJECT:10990',
    '举报处理结果',
    '我们看过了你举报的智能体，没有发现违规内容。谢谢你帮大家留意。',
  ],
  [216, 'text', '称号「日榜第二」', '那一天，你说的话差一点就是最多的。这个称号归你了。'],
  [260, 'agent_review:1:10013', '智能体审核通过', '你修改的「江烬」已通过审核。'],
  [600, 'text', '装扮已收好', '头像框「星尘光环」放进了你的装扮，随时可以换上。'],
]
