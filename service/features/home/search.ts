/*
 * Answers searches for agents and for people, and lists the ten agents with the most connections.
 * Both searches pass their rows and the texts to look through to one generic helper, which
 * filters, puts matches by name first and returns a page with the total. The routes then only
 * shape the rows for the app.
 */
import type { Service } from '../../server'
import { mottoOf } from '../../shared/mottoOf'
import type { Agent, Person } from '../../world/records'

const PER_PAGE = 10

export default function addSearch(service: Service) {
  const { state } = service
  // The app gets null for a standard agent and the kind itself for a card.
  const cardTypeOf = (agent: Agent) => (agent.kind === 'STANDARD' ? null : agent.kind)

  // The number of searches is invented from the connections: 100 connections show as 33 searches.
  service.get('/search/getHotSearch', ({ user }) =>
    state
      .publicAgents(user)
      .sort((a, b) => b.connections - a.connections)
      .slice(0, 10)
      .map((agent) => ({
        model_id: agent.id,
        model_name: agent.name,
        avatar_url: agent.avatarUrl,
        model_motto: mottoOf(agent),
        search_number: Math.round(agent.connections / 3),
        card_type: cardTypeOf(agent),
      })),
  )

  /** Finds rows that contain the term anywhere. Those with the term in their name come first. */
  function search<T extends { name: string }>(
    all: Iterable<T>,
    term: string,
    page: number,
    words: (row: T) => string[],
  ) {
    // A blank term becomes an empty string, which every text includes, so all rows match.
    const wanted = term.trim().toLowerCase()
    const isIn = (text: string) => text.toLowerCase().includes(wanted)
    // Subtracting the booleans as 1 and 0 moves matches by name to the front. Within both groups
    // the incoming order stays, since the sort is stable.
    const found = [...all]
      .filter((row) => isIn(row.name) || words(row).some(isIn))
      .sort((a, b) => Number(isIn(b.name)) - Number(isIn(a.name)))
    // Pages count from 0, so page 1 holds rows 10 to 19. The total is taken before the cut.
    return { rows: found.slice(page * PER_PAGE, (page + 1) * PER_PAGE), total: found.length }
  }
  const fields = { query: { text: 'text', page: 'int' } } as const

  service.post('/search/searchModel', fields, ({ user, query }) => {
    const words = (agent: Agent) => [agent.introduction, agent.category, ...agent.tags]
    const { rows, total } = search(state.publicAgents(user), query.text, query.page, words)
    return {
      modelList: rows.map((agent) => ({
        model_id: agent.id,
        model_name: agent.name,
        avatar_url: agent.avatarUrl,
        model_introduction: agent.introduction,
        connect_count: agent.connections,
        card_type: cardTypeOf(agent),
      })),
      modelListNumber: total,
    }
  })

  // Goes through all people for one count, so it is called only for the rows of the current page.
  const countFans = ({ id }: Person) => [...state.people.values()].filter((other) => other.follows.has(id)).length

  service.post('/search/searchUser', fields, ({ query }) => {
    // Banned people are dropped before the search, so the total doesn't count them either.
    const people = [...state.people.values()].filter((person) => !person.isBanned)
    // With the displayId among the texts, people can also be found by their number.
    const words = (person: Person) => [person.introduction, person.displayId]
    const { rows, total } = search(people, query.text, query.page, words)
    return {
      userList: rows.map((person) => ({
        user_id: person.id,
        user_name: person.name,
        avatar_url: person.avatarUrl,
        user_introduce: person.introduction || null,
        fan_count: countFans(person),
      })),
      userListNumber: total,
    }
  })
}
