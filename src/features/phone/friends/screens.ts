import { later, type Screens } from '@/core/router'

export default {
  '/dezIVContacts': later(() => import('./contacts/ContactsPage')),
  '/dezIVVerifyMessages': later(() => import('./requests/FriendRequestsPage')),
  '/dezIVFriendAdd': later(() => import('./requests/AddFriendPage')),
  '/dezIVAgentDiscover': later(() => import('./discover/FindFriendsPage')),
  '/dezIVFriendInfo': later(() => import('./profile/FriendProfilePage')),
} satisfies Screens
