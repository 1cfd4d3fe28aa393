/*
 * Maps the path /delistedChat to a page that is imported dynamically.
 */
import { later, type Screens } from '@/core/router'

export default {
  '/delistedChat': later(() => import('./DelistedChatPage')),
} satisfies Screens
