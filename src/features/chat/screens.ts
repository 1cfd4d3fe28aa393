import { later, type Screens } from '@/core/router'

export default { '/chat': later(() => import('./view/ChatPage')) } satisfies Screens
