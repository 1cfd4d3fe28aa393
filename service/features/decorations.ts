/*
 * Sells and equips two kinds of decoration, picture frames and message skins, through one shop
 * routine set up twice. addShop adds the list, purchase, equip and remove requests for a path. It
 * gets at what a user wears through the worn pair of functions, since frames live on the user and
 * skins in a Map here. Ownership is kept in memory, separately for each shop. Purchases pay with
 * energy, and describeFor builds each item's answer from the current state.
 */
import { refuse } from '../http/answers'
import type { Service } from '../server'
import { answerOnce } from '../shared/answerOnce'
import { describeFrame } from '../shared/describeFrame'
import type { Person } from '../world/records'

interface Item {
  readonly code: string
  readonly name: string
  readonly description: string
  readonly price: number
}

const item = (code: string, name: string, price: number, description: string): Item => ({
  code,
  name,
  price,
  description,
})

/**
 * The order matters here and in BUBBLES: an item's id is its position plus one, so new items
 * belong at the end, or the ids of others shift.
 */
const FRAMES: readonly Item[] = [
  item('stardust_halo', '星尘光环', 320, '碎星绕着你慢慢转，一圈是一个愿望。'),
  item('moon_ribbon', '月光丝带', 180, '夜里写信的人，都有这样一条丝带。'),
  item('cat_paw_milk', '牛奶猫爪', 120, '它只是路过，顺便踩了一脚。'),
  item('sakura_pearl', '樱花珍珠', 200, '春天落在肩上，没有声音。'),
  item('ocean_soda', '海盐汽水', 160, '打开时记得离远一点，会冒泡。'),
  item('lucky_clover', '幸运四叶草', 90, '第四片叶子是朋友送的。'),
  item('winter_bell', '冬日铃铛', 150, '下雪的时候，响得最远。'),
  item('velvet_crown', '丝绒王冠', 460, '今天的主角，是你自己定的。'),
]

const BUBBLES: readonly Item[] = [
  item('clean_ink', '清墨', 0, '清晰、克制，适合长时间聊天。'),
  item('mint_mochi', '薄荷麻薯', 80, '凉凉的，又软软的。'),
  item('peach_bunny', '蜜桃兔', 120, '耳朵会在你打字的时候竖起来。'),
  item('blueberry_starlight', '蓝莓星光', 150, '适合晚上十一点以后的对话。'),
  item('moon_cat', '月亮猫', 150, '它在听，但它不说。'),
  item('lemon_bear', '柠檬熊', 100, '有点酸，抱一下就好了。'),
  item('ocean_jelly', '海洋果冻', 100, '戳一下，会晃很久。'),
]

/** What people wear: frames around their pictures, skins of their messages. Both cost energy. */
export default function addDecorations(service: Service) {
  const { get, post, put, delete: remove } = service
  const once = answerOnce()

  /** The same four requests for each kind. */
  function addShop(
    path: string,
    items: readonly Item[],
    worn: { get(user: Person): string | undefined; set(user: Person, code: string | undefined): void },
    describe: (item: Item) => object,
    describeUser: (user: Person) => object,
  ) {
    const owned = new Map<string, Set<string>>()
    const ownedBy = (user: Person): Set<string> => {
      // What the user wears at the first look counts as owned, so a frame already on the record
      // need not be bought.
      const known = owned.get(user.id) ?? new Set([worn.get(user) ?? ''])
      owned.set(user.id, known)
      return known
    }
    const find = (id = ''): Item => {
      // Id 1 is the first item. 0, an empty id or one that isn't a number leads to an index with
      // no item, and so to the 404.
      const found = items[Number(id) - 1]
      if (!found) throw refuse(404, '装扮已下架')
      return found
    }
    const describeFor = (user: Person, one: Item) => ({
      ...describe(one),
      id: items.indexOf(one) + 1,
      code: one.code,
      name: one.name,
      description: one.description,
      priceEnergy: one.price,
      enabled: true,
      sortOrder: items.indexOf(one),
      owned: ownedBy(user).has(one.code),
      equipped: worn.get(user) === one.code,
    })

    get(path, ({ user }) => ({
      ...describeUser(user),
      items: items.map((one) => describeFor(user, one)),
      energy: user.purse.energy,
    }))
    const body = { requestId: 'text', maxAcceptedPrice: 'int' } as const
    post(`${path}/:id/purchase`, { body }, ({ user, params, body: { requestId, maxAcceptedPrice } }) => {
      const one = find(params.id)
      const duplicate = once(user, requestId, () => {
        // Ownership is checked before the price, so buying again costs nothing and reports a
        // duplicate, even if the price is above the limit.
        if (ownedBy(user).has(one.code)) return true
        if (one.price > maxAcceptedPrice) throw refuse(40902, '价格已变化，请刷新后重试')
        user.purse.pay('energy', one.price, `购买${one.name}`)
        // Added after pay, so a payment that throws gives no ownership.
        ownedBy(user).add(one.code)
        return false
      })
      return { item: describeFor(user, one), remainingEnergy: user.purse.energy, duplicate }
    })
    put(`${path}/:id/equip`, ({ user, params }) => {
      const one = find(params.id)
      // Free items can be worn without a purchase, like the first bubble at price 0.
      if (one.price > 0 && !ownedBy(user).has(one.code)) throw refuse(403, '还没有拥有这件装扮')
      worn.set(user, one.code)
      return describeFor(user, one)
    })
    remove(`${path}/equipped`, ({ user }) => worn.set(user, undefined))
  }

  addShop(
    '/avatar-frames',
    FRAMES,
    {
      get: (user) => user.frame,
      set: (user, code) => {
        user.frame = code
      },
    },
    ({ code }) => {
      // Only frame is filled in, despite the cast; anything else describeFrame read from the
      // person would be undefined.
      const { avatar_frame_url, avatar_frame_animated_url } = describeFrame({ frame: code } as Person)
      return { assetKey: code, imageUrl: avatar_frame_url, animatedUrl: avatar_frame_animated_url }
    },
    (user) => ({ userAvatarUrl: user.avatarUrl, equippedFrameCode: user.frame ?? '' }),
  )

  const skins = new Map<string, string>()
  addShop(
    '/chat-bubbles',
    BUBBLES,
    {
      get: (user) => skins.get(user.id),
      // No code means taking the skin off, so the entry is deleted.
      set: (user, code) => void (code ? skins.set(user.id, code) : skins.delete(user.id)),
    },
    ({ code }) => ({ styleKey: code }),
    (user) => ({ equippedBubbleCode: skins.get(user.id) ?? '', equippedBubbleStyleKey: skins.get(user.id) ?? '' }),
  )
}
