import { afterAll, beforeAll, expect, test } from 'vitest'
import { asJsonObject, type JsonObject } from '@/core/json'
import type { Route } from './http/routes'
import { sendRequest } from './http/sendRequest'
import { type RunningService, startService } from './server'

const HER = '20001'
let service: RunningService
beforeAll(async () => {
  service = await startService()
  // the user's own names for friends would count as contradictions
  for (const friend of service.state.phone.friendsOf(HER)) friend.remark = ''
})
afterAll(() => service.stop())

/** GET requests that change something. */
const CHANGES = /getResetSay|MessageByUser|votePost|dynamic\/like|login|map/

/** The values for required fields, by the end of their names. Requests that need other fields are left out. */
const GIVEN: readonly (readonly [field: RegExp, values: readonly (string | number)[]])[] = [
  [/model_?id|agent_?id/i, ['10001', '10009', '10037']],
  [/author_id/, ['20001', '20009']],
  [/post_id/, ['900001', '900034']],
  [/^page$/, [0, 1]],
  [/size$|limit/i, [100]],
  [/period/, ['month']],
  [/gender|^tag/, ['全部']],
  [/sort/, ['hot']],
  [/tab/, ['public']],
  [/^text$/, ['书']],
  [/checkoutVersion/, [2]],
]

function targetsOf({ path, spec }: Route): string[] {
  const isStory = path.startsWith('/story/')
  let targets = path.includes('/:') ? (isStory ? ['50001', '50002'] : ['10001', '10037']) : ['']
  targets = targets.map((id) => `${path.replace(/:\w+/, id)}?`)
  for (const [name, kind] of Object.entries(spec.query ?? {})) {
    if (kind.endsWith('?')) continue
    const values = GIVEN.find(([field]) => field.test(name))?.[1] ?? []
    targets = targets.flatMap((target) => values.map((value) => `${target}&${name}=${encodeURIComponent(value)}`))
  }
  return targets
}

/** Fields with the same meaning in all answers, unlike "status" or "type". */
const FACTS = /^(name|title|gender|introduction|price.*|.*_count|(has|is)_.*)$/

/** "model_name" belongs to "model_id", and fields without such a prefix to the first id. */
function* factsIn(value: unknown): Generator<[fact: string, said: unknown]> {
  if (Array.isArray(value)) for (const one of value) yield* factsIn(one)
  const fields = Object.entries(asJsonObject(value) ?? {})
    .map(([key, said]) => [key.replace(/[A-Z]/g, '_$&').toLowerCase(), said] as const)
    // shops have their own names
    .filter(([key]) => !key.startsWith('seller'))
  const ids = fields.filter(([key]) => /(^|_)id$/.test(key)).map(([key, id]) => [key.slice(0, -2), Number(id)] as const)
  for (const [key, said] of fields) {
    yield* factsIn(said)
    const [start = '', id = 0] = ids.find(([start]) => start && key.startsWith(start)) ?? ids[0] ?? []
    const fact = key.replace(start, '')
    // smaller ids are only unique within a list
    if (id > 10_000 && FACTS.test(fact) && said !== '' && said !== null) yield [`${fact} of ${id}`, said]
  }
}

test('all requests return the same names, prices and counts for the same agent, user or product', async () => {
  const { token } = service.signIn(HER)
  const told = new Map<string, Map<unknown, string>>()
  // twice, because reading must not change anything
  for (const route of [...service.routes, ...service.routes]) {
    if (route.method !== 'GET' || CHANGES.test(route.path)) continue
    for (const target of targetsOf(route)) {
      const answer = await sendRequest(service, 'GET', target, { token })
      if (!answer.headers.get('content-type')?.includes('json')) continue
      for (const [fact, said] of factsIn(((await answer.json()) as JsonObject).data)) {
        const known = told.get(fact) ?? new Map()
        told.set(fact, known.set(said, known.get(said) ?? target))
      }
    }
  }
  expect(told.size).toBeGreaterThan(300)
  const contradictions = [...told].filter(([, said]) => said.size > 1)
  expect(contradictions.map(([fact, said]) => [fact, ...said])).toEqual([])
})
