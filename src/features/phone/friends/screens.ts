/*
 * Maps the paths of the friends screens to their pages. Each import stands in a function, so a
 * page's code isn't loaded with this table.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/dezIVContacts': lazyScreen(() => import('./contacts/ContactsPage')),
  '/dezIVVerifyMessages': lazyScreen(() => import('./requests/FriendRequestsPage')),
  '/dezIVFriendAdd': lazyScreen(() => import('./requests/AddFriendPage')),
  '/dezIVAgentDiscover': lazyScreen(() => import('./discover/FindFriendsPage')),
  '/dezIVFriendInfo': lazyScreen(() => import('./profile/FriendProfilePage')),
} satisfies Screens
