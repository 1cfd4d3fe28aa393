import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/dezIVGroup': lazyScreen(async () => {
    const page = await import('./chat/GroupChatPage')
    page.prepareGroupChats()
    return page
  }),
  '/dezIVGroupSettings': lazyScreen(() => import('./settings/GroupSettingsPage')),
  '/dezIVGroupMembers': lazyScreen(() => import('./settings/GroupSettingsPage')),
  '/dezIVGroupChatBackground': lazyScreen(() => import('./settings/GroupBackgroundPage')),
  '/dezIVCreateGroup': lazyScreen(() => import('./create/CreateGroupPage')),
} satisfies Screens
