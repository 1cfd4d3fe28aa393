import { lazyScreen, router } from '@/core/router'

const MicroChatRankingPage = lazyScreen(() => import('./MicroChatRankingPage'))

/** Shows which agents all users talk with most. */
export const openMicroChatRanking = (): void => void router.pushPage(<MicroChatRankingPage />, { look: 'phone' })
