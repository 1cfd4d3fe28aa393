/*
 * Lets users list, buy and wear items of one kind through three routes under one path. All three
 * answer with the same description of an item, drawn from the ware, the codes that the user owns
 * and the code worn now. Ownership is kept here in memory by user id, while the worn code goes
 * through the options.
 */
import { refuse } from '../http/answers'
import type { Service } from '../server'
import type { Person } from '../world/records'
import { answerOnce } from './answerOnce'

/** Something that users buy with energy and wear. */
export interface Ware {
  readonly code: string
  readonly name: string
  readonly description: string
  readonly price: number
}

export const ware = (code: string, name: string, price: number, description: string): Ware => ({
  code,
  name,
  price,
  description,
})

interface WardrobeOptions<T extends Ware> {
  readonly path: string
  readonly wares: readonly T[]
  readonly worn: { get(user: Person): string | undefined; set(user: Person, code: string): void }
  /** The fields that only this kind of item has. */
  describe(one: T): object
  describeUser(user: Person): object
  /** The codes of items that everybody owns from the start, besides the one that they wear. */
  readonly gifts?: readonly string[]
}

/** Declares the requests with which users buy and wear items of one kind. */
export function addWardrobe<T extends Ware>({ get, post, put }: Service, options: WardrobeOptions<T>) {
  const { path, wares, worn, describe, describeUser, gifts = [] } = options
  const once = answerOnce()
  const owned = new Map<string, Set<string>>()
  const ownedBy = (user: Person): Set<string> => {
    // The set is made at first need, from what the user wears at that moment and the gifts;
    // purchases then add to it.
    const known = owned.get(user.id) ?? new Set([worn.get(user) ?? '', ...gifts])
    owned.set(user.id, known)
    return known
  }
  const find = (id = ''): T => {
    // Ids count from 1: "1" is the first ware, while "0", "x" or no id gets 404. Reordering the
    // wares changes their ids, but not what is owned, which goes by code.
    const found = wares[Number(id) - 1]
    if (!found) throw refuse(404, '装扮已下架')
    return found
  }
  const describeFor = (user: Person, one: T) => ({
    ...describe(one),
    id: wares.indexOf(one) + 1,
    code: one.code,
    name: one.name,
    description: one.description,
    priceEnergy: one.price,
    enabled: true,
    sortOrder: wares.indexOf(one),
    owned: ownedBy(user).has(one.code),
    equipped: worn.get(user) === one.code,
  })

  get(path, ({ user }) => ({
    ...describeUser(user),
    items: wares.map((one) => describeFor(user, one)),
    energy: user.purse.energy,
  }))
  const body = { requestId: 'text', maxAcceptedPrice: 'int' } as const
  post(`${path}/:id/purchase`, { body }, ({ user, params, body: { requestId, maxAcceptedPrice } }) => {
    const one = find(params.id)
    const duplicate = once(user, requestId, () => {
      // Checked before price and payment, so an owned ware isn't charged again.
      if (ownedBy(user).has(one.code)) return true
      if (one.price > maxAcceptedPrice) throw refuse(40902, '价格已变化，请刷新后重试')
      user.purse.pay('energy', one.price, `购买「${one.name}」`)
      // Follows the payment, so one that throws leaves the ware unowned.
      ownedBy(user).add(one.code)
      return false
    })
    return { item: describeFor(user, one), remainingEnergy: user.purse.energy, duplicate }
  })
  put(`${path}/:id/equip`, ({ user, params }) => {
    const one = find(params.id)
    if (one.price > 0 && !ownedBy(user).has(one.code)) throw refuse(403, '还没有拥有这件装扮')
    worn.set(user, one.code)
    return describeFor(user, one)
  })
}
