/*
 * Leads both comment addresses to the same lazily loaded page.
 */
import { lazyScreen, type Screens } from '@/core/router'

const CommentSectionPage = lazyScreen(() => import('./CommentSectionPage'))

export default { '/agentComment': CommentSectionPage, '/storyComment': CommentSectionPage } satisfies Screens
