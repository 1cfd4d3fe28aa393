import { later, type Screens } from '@/core/router'

export default {
  '/dezIVGroup': later(async () => {
    const page = await import('./chat/GroupChatPage')
    page.prepareGroupChats()
    return page
  }),
  '/dezIVGroupSettings': later(() => import('./settings/GroupSettingsPage')),
  '/dezIVGroupMembers': later(() => import('./settings/GroupSettingsPage')),
  '/dezIVGroupChatBackground': later(() => import('./settings/GroupBackgroundPage')),
  '/dezIVCreateGroup': later(() => import('./create/CreateGroupPage')),
} satisfies Screens
