import type { Service } from '../../server'
import { festivalLink } from '../../world/festivals'
import type { Person } from '../../world/records'

interface UrgentNotice {
  noticeId: string
  title: string
  content: string
  images?: string[]
  jump_type?: string
  jump_value?: string
}

const URGENT: readonly UrgentNotice[] = [
  {
    noticeId: '9002',
    title: '下周二 4:00–6:00 停机维护',
    content: '维护期间无法聊天，你写到一半的消息会留在输入框里。感谢你的等待。',
  },
]

const ANNOUNCEMENT = {
  enabled: true,
  announcementKey: 'harbour-festival',
  title: '海港节的烟火',
  content: '这个周末，故事里的每座城市都会放烟火。\n约一位老朋友，去码头边走走吧。',
  ...festivalLink('harbour-festival'),
}

/** The user hasn't asked for this friend, so the message explains where it comes from. */
const GREETING = '我先加你好友了。慢慢逛，想找人说话的时候，我这儿的灯都亮着。'

/**
 * What users see when the app starts. The first sample account has already seen everything, so that no dialogs get in
 * the way of trying out other things.
 */
export default function addStartup(service: Service) {
  const { state } = service
  const isLeftAlone = (user: Person) => user.phone === '13800000001'

  const confirmed = new Map<string, Set<string>>()
  const confirmedBy = (user: Person): Set<string> => {
    const known = confirmed.get(user.id) ?? new Set(isLeftAlone(user) ? URGENT.map((notice) => notice.noticeId) : [])
    confirmed.set(user.id, known)
    return known
  }
  service.get('/notice/pendingUrgent', ({ user }) => {
    const read = confirmedBy(user)
    return URGENT.find((notice) => !read.has(notice.noticeId)) ?? {}
  })
  service.post('/notice/readBroadcast', { query: { notice_id: 'id' } }, ({ user, query }) => {
    confirmedBy(user).add(query.notice_id)
  })

  const messages = new Map<string, object[]>()
  /** Only friends can write to users. So users without friends get one, which greets them. */
  const greet = (user: Person): object[] => {
    const [agent] = state.publicAgents(user)
    if (!agent || isLeftAlone(user) || state.phone.friendsOf(user.id).length > 0) return []
    state.phone.befriend(user.id, agent.id, '', GREETING)
    return [
      {
        noticeId: `8${user.id}`,
        noticeType: 'MESSAGE',
        modelId: agent.id,
        agentName: agent.name,
        agentAvatarUrl: agent.avatarUrl,
        content: GREETING,
      },
    ]
  }
  const messagesFor = (user: Person): object[] => {
    const known = messages.get(user.id) ?? greet(user)
    messages.set(user.id, known)
    return known
  }
  service.get('/deziv/proactive/notices/pending', ({ user }) => messagesFor(user))
  service.post('/deziv/proactive/notices/:id/ack', ({ user, params }) => {
    const left = messagesFor(user).filter((message) => !('noticeId' in message && message.noticeId === params.id))
    messages.set(user.id, left)
  })

  service.get('/app-config/announcement', ({ user }) => ({ ...ANNOUNCEMENT, enabled: !isLeftAlone(user) }))
}
