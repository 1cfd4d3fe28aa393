import { apiErrorTextOr } from '@/core/api'
import { stateHolder } from '@/core/holders'
import { haptic } from '@/platform/phone'
import { setSurely } from '@/shared/outbox'
import { showSnack, tellFailure } from '@/ui/feedback'
import { activatePersona, listPersonas } from './api'
import { type Persona, titleOf } from './persona'

const firstState = {
  personas: [] as readonly Persona[],
  loading: true,
  errorText: undefined as string | undefined,
  /** The persona that is becoming the current one. */
  switchingId: undefined as string | undefined,
}

function comparePersonas(a: Persona, b: Persona): number {
  if (a.isActive !== b.isActive) return a.isActive ? -1 : 1
  const [first, second] = [titleOf(a), titleOf(b)]
  return first < second ? -1 : Number(first > second)
}

const showError = (text: string) => showSnack(text, { error: true })

/** The list in which the user chooses the current persona from a chat. */
export function createPersonaPicker() {
  const state = stateHolder(firstState)
  let running: Promise<unknown> = Promise.resolve()
  let hasChanged = false

  async function activate({ id, title }: Persona) {
    state.patch({ switchingId: id })
    try {
      await setSurely(() => activatePersona(id))
      hasChanged = true
      state.set((now) => ({
        ...now,
        personas: now.personas.map((persona) => ({ ...persona, isActive: persona.id === id })),
      }))
      showSnack(`已切换到“${titleOf({ title })}”`)
    } catch (error) {
      tellFailure(error, '切换失败，请稍后重试', showError)
    } finally {
      state.patch({ switchingId: undefined })
    }
  }

  return {
    state,

    async reload() {
      state.patch({ loading: true, errorText: undefined })
      try {
        const personas = (await listPersonas()).filter(({ id }) => id.trim() !== '')
        state.patch({ personas: personas.toSorted(comparePersonas), loading: false })
      } catch (error) {
        const failed = '人设读取失败，请稍后重试'
        if (state.get().personas.length > 0) tellFailure(error, failed, showError)
        else state.patch({ errorText: apiErrorTextOr(error, failed) })
        state.patch({ loading: false })
      }
    },

    choose(persona: Persona): Promise<unknown> {
      if (persona.isActive || state.get().switchingId !== undefined) return running
      haptic()
      running = activate(persona)
      return running
    },

    /** Returns whether the current persona was changed. Waits for a change that is still running. */
    async changed(): Promise<boolean> {
      await running
      return hasChanged
    },
  }
}

export type PersonaPicker = ReturnType<typeof createPersonaPicker>
