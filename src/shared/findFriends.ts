import { router } from '@/core/router'
import { showIconNotice } from '@/ui/sheets'

export const FIND_FRIENDS = '发现有趣的人'

/** Opens the page where users find new agents. Resolves when they have come back. */
export const findFriends = (): Promise<unknown> => router.push('/dezIVAgentDiscover')

/** Tells users that they need friends for something, and leads to the page where they find some. */
export async function offerFriends(message: string): Promise<void> {
  const wantsSome = await showIconNotice({
    icon: 'travel_explore',
    accent: '#62d8b9',
    title: '先认识几位智能体',
    message,
    actionLabel: FIND_FRIENDS,
    testId: 'find-friends',
  })
  if (wantsSome) await findFriends()
}
