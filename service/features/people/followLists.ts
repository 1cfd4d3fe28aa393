/*
 * Lists people and agents by who follows and likes whom. Each person's follows map ids to times,
 * so the people a user follows come from the user's own map, while finding followers means
 * scanning all people. The follow notices come whole; the other lists are cut into pages.
 */
import type { Service } from '../../server'
import { describeFrame } from '../../shared/describeFrame'
import { describeTitle } from '../../shared/describeTitle'
import type { Person } from '../../world/records'

const PER_PAGE = 10

/** The people whom the user follows, the user's followers, and the agents that the user likes. */
export default function addFollowLists(service: Service) {
  const { state } = service
  const page = { query: { page: 'int' } } as const
  // Pages count from 0: page 1 gives the places 10 to 19, and a page past the end is empty.
  const cut = <T>(items: readonly T[], number: number) => items.slice(number * PER_PAGE, (number + 1) * PER_PAGE)
  const fansOf = (user: Person) => {
    // Gives 0 for somebody who does not follow the user, which the filter drops as falsy. For the
    // others it is the time that puts the latest follower first.
    const since = ({ follows }: Person) => follows.get(user.id) ?? 0
    return [...state.people.values()].filter(since).sort((one, other) => since(other) - since(one))
  }

  const describe = (person: Person) => ({
    user_id: person.id,
    user_name: person.name,
    avatar_url: person.avatarUrl,
    ...describeFrame(person),
    ...describeTitle(person),
  })

  service.get('/user/getConcernList', page, ({ user, query }) => {
    // Ids without a person vanish before the cut, so they leave no gaps in a page.
    const followed = [...user.follows.keys()].flatMap((id) => state.people.get(id) ?? [])
    return cut(followed, query.page).map(describe)
  })

  service.get('/user/getFanList', page, ({ user, query }) =>
    cut(fansOf(user), query.page).map((fan) => ({ ...describe(fan), is_following: user.follows.has(fan.id) })),
  )

  service.get('/notice/getFollowNotice', ({ user }) =>
    fansOf(user).map((fan) => ({
      concern_id: `${fan.id}-${user.id}`,
      ...describe(fan),
      user_deleted: false,
      has_concern: user.follows.has(fan.id),
    })),
  )

  service.get('/model/getMylikeWithModel', page, ({ user, query }) => {
    const liked = [...state.agents.values()].filter(({ likedBy }) => likedBy.has(user.id))
    return cut(liked, query.page).map((agent) => ({
      model_id: agent.id,
      model_name: agent.name,
      avatar_url: agent.pictureUrl,
      model_introduction: agent.introduction,
      connect_count: agent.connections,
    }))
  })
}
