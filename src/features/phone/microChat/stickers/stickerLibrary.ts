import { stateHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { router } from '@/core/router'
import type { Sticker } from '@/shared/microChat/records/sticker'
import { removeSurely, setSurely } from '@/shared/outbox'
import { showToast, tellFailure } from '@/ui/feedback'
import { confirmInDialog } from '@/ui/sheets'
import { deleteSticker, fetchStickerHome, fetchStickerPack, markFavorite } from './api'
import type { StickerHome } from './records'

const FAILURE = '表情加载失败，请重试'
const PACK = 'pack:'

export interface StickerLibraryState {
  readonly home: StickerHome | undefined
  readonly error: unknown
  /** "recent", "favorite", "mine", or "pack:" and the id of a pack. */
  readonly tab: string
  /** The stickers of all packs that were opened, by the pack's id. */
  readonly packs: ReadonlyMap<string, readonly Sticker[]>
  readonly loadingPacks: ReadonlySet<string>
}

/** The stickers that the user can send. They are kept as long as the chat is open. */
export function createStickerLibrary(page: Page) {
  const state = stateHolder<StickerLibraryState>({
    home: undefined,
    error: undefined,
    tab: 'recent',
    packs: new Map(),
    loadingPacks: new Set(),
  })

  /** Loads everything except the packs' stickers. Meanwhile the old ones stay visible. */
  async function load(): Promise<void> {
    const isNewest = page.latest('stickers')
    state.patch({ error: undefined })
    try {
      const home = await fetchStickerHome()
      if (!isNewest()) return
      const { tab } = state.get()
      const isGone = tab.startsWith(PACK) && !home.packs.some(({ id }) => tab === PACK + id)
      state.patch({ home, tab: isGone ? 'recent' : tab })
    } catch (error) {
      if (!isNewest()) return
      if (state.get().home) tellFailure(error, FAILURE, showToast)
      else state.patch({ error })
    }
  }

  /** Ids of packs that must be loaded again. Until then their old stickers are shown. */
  const outdated = new Set<string>()

  async function loadPack(id: string): Promise<void> {
    const { packs, loadingPacks } = state.get()
    if ((packs.has(id) && !outdated.has(id)) || loadingPacks.has(id)) return
    state.patch({ loadingPacks: new Set([...loadingPacks, id]) })
    try {
      const stickers = await fetchStickerPack(id)
      outdated.delete(id)
      state.set((now) => ({ ...now, packs: new Map(now.packs).set(id, stickers) }))
    } catch (error) {
      if (page.alive) tellFailure(error, FAILURE, showToast)
    } finally {
      state.set((now) => ({ ...now, loadingPacks: new Set([...now.loadingPacks].filter((other) => other !== id)) }))
    }
  }

  function select(tab: string) {
    state.patch({ tab })
    if (tab.startsWith(PACK)) void loadPack(tab.slice(PACK.length))
  }

  /** Loads all lists again, because a changed sticker can be in several of them. */
  async function reload(): Promise<void> {
    for (const id of state.get().packs.keys()) outdated.add(id)
    await load()
    select(state.get().tab)
  }

  const removeById = removeSurely(deleteSticker)

  return {
    state: state as Watchable<StickerLibraryState>,
    load,
    select,
    /**
     * Moves a sent sticker to the front of the recent ones. The service does the same, but isn't asked again while the
     * chat is open.
     */
    noteSent(sticker: Sticker) {
      const { home } = state.get()
      const others = home?.recent.filter(({ id }) => id !== sticker.id) ?? []
      if (home) state.patch({ home: { ...home, recent: [sticker, ...others] } })
    },
    async toggleFavorite({ id, favorite }: Sticker): Promise<void> {
      try {
        await setSurely(() => markFavorite(id, !favorite))
        if (page.alive) await reload()
      } catch (error) {
        tellFailure(error, FAILURE, showToast)
      }
    },
    async remove({ id, name }: Sticker): Promise<void> {
      const isSure = await confirmInDialog({
        title: '删除自定义表情',
        message: `确定删除“${name}”吗？删除后将从我的表情、收藏和最近使用中移除。`,
        yes: '删除',
        destructive: true,
      })
      if (!isSure || !page.alive) return
      try {
        await removeById(id)
        if (page.alive) await reload()
        showToast('表情已删除')
      } catch (error) {
        tellFailure(error, FAILURE, showToast)
      }
    },
    async add(): Promise<void> {
      const isAdded = await router.push<boolean>('/dezIVCustomStickerUpload')
      if (!page.alive) return
      if (isAdded) select('mine')
      // also if the user has gone back without waiting for the answer: the sticker may have arrived
      await load()
    },
  }
}

export type StickerLibrary = ReturnType<typeof createStickerLibrary>

/** The stickers of the open tab; undefined while they are being loaded. */
export function stickersOf({ home, tab, packs, loadingPacks }: StickerLibraryState): readonly Sticker[] | undefined {
  if (!home) return undefined
  if (tab === 'recent') return home.recent
  if (tab === 'favorite') return home.favorites
  if (tab === 'mine') return home.mine
  const id = tab.slice(PACK.length)
  return packs.get(id) ?? (loadingPacks.has(id) ? undefined : [])
}

export const tabOfPack = (id: string): string => PACK + id
