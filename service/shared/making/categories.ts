import type { World } from '../../world/makeWorld'
import { oneFor } from '../oneFor'

const NAMES = [
  '陪伴',
  '恋爱',
  '校园',
  '都市',
  '古风',
  '科幻',
  '悬疑',
  '治愈',
  '群像',
  '玩法',
  '直播',
  '奇幻',
  '武侠',
  '冒险',
]

/** The categories of agents, including those that users have proposed. */
export const categoriesIn = oneFor((_: World) =>
  NAMES.map((name, index) => ({ id: String(index + 1), name, proposedBy: '' })),
)
