/*
 * Reads and writes two settings directly on the user's record, and returns a fixed list of the AI
 * models in use.
 */
import type { Service } from '../../server'

const DISCLOSURES = [
  {
    name: '澜汀角色对话模型',
    provider: '汀岸网络科技有限公司',
    filing_no: '示例-备案-20260001',
    usage: '角色对话、互动故事与剧情续写',
  },
  { name: '绘境图像生成', provider: '示例图像服务商', filing_no: '示例-备案-20260002', usage: '生成智能体形象与封面' },
  { name: '听澜语音', provider: '示例语音服务商', filing_no: '', usage: '语音识别与语音合成' },
]

/** The user's account settings, and information about the service. */
export default function addSettings({ get, put, delete: remove }: Service) {
  // The record stores the opposite of what the app sees, so a user who has never set it counts as
  // public.
  get('/model/activity-rank-privacy', ({ user }) => ({ rank_public: !user.hidesRank }))
  put('/model/activity-rank-privacy', { body: { rank_public: 'bool' } }, ({ user, body }) => {
    user.hidesRank = !body.rank_public
  })

  // JSON has no undefined, so a missing contact is sent as null.
  get('/user/emergency-contact', ({ user }) => user.emergencyContact ?? null)
  put('/user/emergency-contact', { body: { name: 'text', phone: 'text', relation: 'text' } }, ({ user, body }) => {
    user.emergencyContact = body
  })
  // `delete` is a reserved word, hence the name `remove`. Repeating the request does no harm.
  remove('/user/emergency-contact', ({ user }) => {
    user.emergencyContact = undefined
  })

  get('/app-config/model-disclosure', () => DISCLOSURES)
}
