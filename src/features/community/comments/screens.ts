import { later, type Screens } from '@/core/router'

const CommentSectionPage = later(() => import('./CommentSectionPage'))

export default { '/agentComment': CommentSectionPage, '/storyComment': CommentSectionPage } satisfies Screens
