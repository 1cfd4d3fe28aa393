import { later, type Screens } from '@/core/router'

export default { '/agentReview': later(() => import('./ReviewResultsPage')) } satisfies Screens
