/*
 * Sells avatar frames and chat bubbles by giving `addWardrobe` a path, the wares and callbacks
 * that read and change what a user wears. The two differ in where the choice is kept: a frame on
 * the person itself, a bubble in a map inside this function. Taking something off has its own
 * delete route for each.
 */
import type { Service } from '../../server'
import { describeFrame } from '../../shared/describeFrame'
import { addWardrobe, type Ware, ware } from '../../shared/wardrobe'
import type { Person } from '../../world/records'

/**
 * The code is what is stored in `user.frame`, and `describeFrame` gets the pictures from it, so
 * changing a code here affects users who wear that frame.
 */
const FRAMES: readonly Ware[] = [
  ware('stardust_halo', '星尘光环', 320, '碎星绕着你慢慢转，一圈是一个愿望。'),
  ware('moon_ribbon', '月光丝带', 180, '夜里写信的人，都有这样一条丝带。'),
  ware('cat_paw_milk', '牛奶猫爪', 120, '它只是路过，顺便踩了一脚。'),
  ware('sakura_pearl', '樱花珍珠', 200, '春天落在肩上，没有声音。'),
  ware('ocean_soda', '海盐汽水', 160, '打开时记得离远一点，会冒泡。'),
  ware('lucky_clover', '幸运四叶草', 90, '第四片叶子是朋友送的。'),
  ware('winter_bell', '冬日铃铛', 150, '下雪的时候，响得最远。'),
  ware('velvet_crown', '丝绒王冠', 460, '今天的主角，是你自己定的。'),
]

const BUBBLES: readonly Ware[] = [
  ware('clean_ink', '清墨', 0, '清晰、克制，适合长时间聊天。'),
  ware('mint_mochi', '薄荷麻薯', 80, '凉凉的，又软软的。'),
  ware('peach_bunny', '蜜桃兔', 120, '耳朵会在你打字的时候竖起来。'),
  ware('blueberry_starlight', '蓝莓星光', 150, '适合晚上十一点以后的对话。'),
  ware('moon_cat', '月亮猫', 150, '它在听，但它不说。'),
  ware('lemon_bear', '柠檬熊', 100, '有点酸，抱一下就好了。'),
  ware('ocean_jelly', '海洋果冻', 100, '戳一下，会晃很久。'),
]

/** Frames for avatars and styles for message bubbles. Users buy them with energy. */
export default function addDecorations(service: Service) {
  addWardrobe(service, {
    path: '/avatar-frames',
    wares: FRAMES,
    worn: {
      get: (user) => user.frame,
      set: (user, code) => {
        user.frame = code
      },
    },
    describe({ code }) {
      // The cast passes an object with nothing but `frame`. Any other field of a person would be
      // undefined in `describeFrame`.
      const { avatar_frame_url, avatar_frame_animated_url } = describeFrame({ frame: code } as Person)
      return { assetKey: code, imageUrl: avatar_frame_url, animatedUrl: avatar_frame_animated_url }
    },
    describeUser: (user) => ({ userAvatarUrl: user.avatarUrl, equippedFrameCode: user.frame ?? '' }),
  })
  service.delete('/avatar-frames/equipped', ({ user }) => {
    // The user's description turns undefined into an empty `equippedFrameCode`.
    user.frame = undefined
  })

  // The chosen bubble code by user id. Someone without an entry wears none and is described with
  // empty codes.
  const skins = new Map<string, string>()
  addWardrobe(service, {
    path: '/chat-bubbles',
    wares: BUBBLES,
    worn: {
      get: (user) => skins.get(user.id),
      // A missing code leaves the old bubble in place; removing it is left to the delete route.
      // `void` drops the map that `Map.set` returns.
      set: (user, code) => void (code && skins.set(user.id, code)),
    },
    describe: ({ code }) => ({ styleKey: code }),
    describeUser: (user) => ({
      equippedBubbleCode: skins.get(user.id) ?? '',
      equippedBubbleStyleKey: skins.get(user.id) ?? '',
    }),
  })
  service.delete('/chat-bubbles/equipped', ({ user }) => void skins.delete(user.id))
}
