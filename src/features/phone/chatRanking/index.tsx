import { lazyScreen, router } from '@/core/router'

const MicroChatRankingPage = lazyScreen(() => import('./MicroChatRankingPage'))

/** With which agents of the messenger everybody talks most. */
export const openMicroChatRanking = (): void => void router.pushPage(<MicroChatRankingPage />, { look: 'phone' })
