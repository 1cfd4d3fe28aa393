/*
 * Holds the pet that is shared with one agent, along with the page state around it, and runs the
 * actions that change it. Adopting, caring, renaming and dressing go through `change`, which puts
 * the answered pet into `pet` and rethrows a failure, so that the action itself can report it.
 * Each of these has its own flag in `state`, set before the request and cleared in a `finally`.
 * Messages and bubbles are skipped once the page has closed, while the pet is still updated.
 */
import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { changeText } from '@/shared/changeText'
import { isRefusal, outboxFor } from '@/shared/outbox'
import { showSnack, showToast, tellFailure } from '@/ui/feedback'
import { adoptPet, careForPet, dressPet, fetchPet, renamePet } from './api'
import type { Care, Pet, Slot } from './petState'

const careOutbox = outboxFor('petCare', { endsWithRefusal: true })

const BUBBLE_MS = 4000
const MOST_LETTERS = 8
/** The value of `dressing` while an item is being taken off. */
export const NOTHING = '__none__'

export interface PetPageState {
  /** The action that is running. */
  readonly caring: Care | undefined
  readonly adopting: boolean
  readonly renaming: boolean
  /** The id of the item that is being put on. */
  readonly dressing: string | undefined
  /** The text of the pet's speech bubble. */
  readonly bubble: string | undefined
  /** Increases whenever the pet should hop. */
  readonly hops: number
}

export function createSharedPet(page: Pick<Page, 'alive' | 'onClose'>, agentId: string) {
  const pet = asyncHolder(() => fetchPet(agentId))
  const state = stateHolder<PetPageState>({
    caring: undefined,
    adopting: false,
    renaming: false,
    dressing: undefined,
    bubble: undefined,
    hops: 0,
  })
  const hop = () => state.patch({ hops: state.get().hops + 1 })
  let timer: ReturnType<typeof setTimeout> | undefined
  // Without this, a bubble's timer would still patch the state after the page has closed.
  page.onClose(() => clearTimeout(timer))

  function say(bubble: string) {
    // A second bubble gets its full four seconds: the timer of the first would otherwise clear it
    // early.
    clearTimeout(timer)
    state.patch({ bubble })
    timer = setTimeout(() => state.patch({ bubble: undefined }), BUBBLE_MS)
  }

  // Number of changes that are waiting for their answer, for all kinds of action together. The
  // flags in `state` only keep two of the same kind apart.
  let running = 0
  let haveCrossed = false

  /**
   * Each answer contains the whole pet, so it replaces the state and cancels a running load. If two changes ran at the
   * same time, neither answer may contain both, so the pet is loaded again.
   */
  async function change<T extends { readonly pet: Pet }>(send: () => Promise<T>): Promise<T> {
    running++
    // Example: care starts (1), then dress starts (2) and sets `haveCrossed`. When one ends (1)
    // nothing is loaded; when the other ends (0) the pet is loaded again.
    haveCrossed ||= running > 1
    try {
      const answer = await send()
      pet.set(answer.pet)
      return answer
    } catch (error) {
      // it may have been adopted or cared for on another device
      if (isRefusal(error)) void pet.refresh()
      throw error
    } finally {
      running--
      if (running === 0 && haveCrossed) {
        haveCrossed = false
        void pet.refresh()
      }
    }
  }

  return {
    pet,
    state: state as Watchable<PetPageState>,

    async refresh() {
      await pet.refresh()
      const { error, value } = pet.state.get()
      if (error && value && page.alive) tellFailure(error, '共同宠物加载失败', showToast)
    },

    async adopt() {
      if (state.get().adopting) return
      // Set before the first `await`, so a second tap already finds it and returns.
      state.patch({ adopting: true })
      try {
        await change(async () => ({ pet: await adoptPet(agentId) }))
        if (page.alive) say('从今天起，糯团就是你们共同照顾的小家伙了。')
      } catch (error) {
        if (page.alive) tellFailure(error, '领养失败，请稍后重试', showToast)
      } finally {
        state.patch({ adopting: false })
      }
    },

    async care(care: Care) {
      if (state.get().caring || !pet.state.get().value?.adopted) return
      state.patch({ caring: care, bubble: undefined })
      // The pet hops at once, without waiting for the answer; a level or stage gained adds a
      // second hop.
      hop()
      try {
        const result = await change(() =>
          careOutbox.send({ place: agentId, key: care }, ({ id }) => careForPet(agentId, care, id)),
        )
        // After closing, `say` would start a timer that the close handler can no longer clear.
        if (!page.alive) return
        say(result.words)
        if (result.levelUp || result.stageUp) hop()
        if (result.isRepeat) void pet.refresh()
      } catch (error) {
        if (page.alive) tellFailure(error, '互动失败，请稍后再试', showToast)
      } finally {
        state.patch({ caring: undefined })
      }
    },

    async rename() {
      const current = pet.state.get().value
      if (!current?.adopted || state.get().renaming) return
      await changeText({
        title: '给它取个名字',
        hint: `最多${MOST_LETTERS}个字`,
        maxLength: MOST_LETTERS,
        current: current.name,
        place: `petName:${agentId}`,
        async save(name) {
          state.patch({ renaming: true })
          try {
            await change(async () => ({ pet: await renamePet(agentId, name) }))
            return true
          } catch (error) {
            if (page.alive) tellFailure(error, '名字保存失败', showToast)
            // `changeText` learns of the failure by this value, because the error isn't thrown on.
            return false
          } finally {
            state.patch({ renaming: false })
          }
        },
      })
    },

    async dress(slot: Slot, itemId: string | null) {
      if (state.get().dressing) return
      // `undefined` means that nothing is running, so taking an item off (`itemId` is null) needs
      // a value of its own to keep the guard above working.
      state.patch({ dressing: itemId ?? NOTHING })
      try {
        await change(async () => ({ pet: await dressPet(agentId, slot, itemId) }))
        hop()
      } catch (error) {
        if (page.alive) tellFailure(error, '装扮保存失败', showSnack)
      } finally {
        state.patch({ dressing: undefined })
      }
    },
  }
}

export type SharedPet = ReturnType<typeof createSharedPet>
