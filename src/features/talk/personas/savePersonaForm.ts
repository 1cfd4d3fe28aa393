import { apiErrorTextOr } from '@/core/api'
import { stateHolder } from '@/core/holders'
import { haptic } from '@/platform/phone'
import { showSnack, tellFailure } from '@/ui/feedback'
import { listPersonas } from './api'
import { type Persona, readPersonaSex } from './persona'
import { isSavePersonaUsable, joinSavePersonas, type SavePersona } from './savePersona'

export interface SavePersonaTools {
  /** Loads the persona that the save or archive has now. */
  load(): Promise<SavePersona>
  /** Saves the persona in the save or archive, and returns it as the service has it. */
  onSave(persona: SavePersona): Promise<SavePersona>
  /** Lets the user choose one of their personas. */
  pick(personas: readonly Persona[]): Promise<Persona | undefined>
  /** Keeps unsaved text for the next time. Without an argument, the kept text is deleted. */
  keep(unsaved?: SavePersona): void
}

/** The form for the persona of one save or archive. Typed text is kept until it is saved. */
export function createSavePersonaForm(initial: SavePersona, { load, onSave, pick, keep }: SavePersonaTools) {
  const state = stateHolder({
    ...initial,
    saving: false,
    importing: false,
    errorText: undefined as string | undefined,
  })
  const isWorking = () => state.get().saving || state.get().importing
  let wasRefused = false

  function edit(change: Partial<SavePersona>) {
    state.patch({ ...change, errorText: undefined })
    const { custom, name, sex, prompt } = state.get()
    keep({ custom, name, sex, prompt })
  }

  return {
    state,
    edit,

    /** Deletes the kept text, unless saving it has failed. */
    giveUp() {
      if (!wasRefused) keep()
    },

    startOver(stored: SavePersona) {
      state.patch({ ...stored, errorText: undefined })
      keep()
    },

    /** Returns the persona if it was saved. */
    async save(): Promise<SavePersona | undefined> {
      if (isWorking()) return undefined
      const { custom, name, sex, prompt } = state.get()
      const persona = { custom, name: name.trim(), sex, prompt: prompt.trim() }
      if (!isSavePersonaUsable(persona)) {
        state.patch({ errorText: '单独设置人设时，名字、性别、设定至少要填一项' })
        return undefined
      }
      state.patch({ saving: true, errorText: undefined })
      try {
        const stored = await onSave(joinSavePersonas(initial, persona, await load()))
        keep()
        return stored
      } catch (error) {
        wasRefused = true
        tellFailure(error, '保存失败，请稍后重试', (errorText) => state.patch({ errorText }))
        return undefined
      } finally {
        state.patch({ saving: false })
      }
    },

    /** Fills the form with one of the user's personas. The current persona stays the same. */
    async importPersona() {
      if (isWorking()) return
      state.patch({ importing: true, errorText: undefined })
      let personas: readonly Persona[]
      try {
        personas = await listPersonas()
      } catch (error) {
        state.patch({ errorText: apiErrorTextOr(error, '人设读取失败，请稍后重试') })
        return
      } finally {
        state.patch({ importing: false })
      }
      if (personas.length === 0) {
        state.patch({ errorText: '「我的人设」里还没有可导入的人设，直接在下面填写就行' })
        return
      }
      const chosen = await pick(personas)
      if (!chosen) return
      haptic()
      const { custom, name, sex, prompt } = state.get()
      edit({
        custom: true,
        name: chosen.personaName.trim(),
        sex: readPersonaSex(chosen.personaSex),
        prompt: chosen.personaPrompt.trim(),
      })
      const putBack = { label: '放回', onTap: () => edit({ custom, name, sex, prompt }) }
      if (name.trim() || prompt.trim()) showSnack('你写的内容已被替换', { seconds: 8, action: putBack })
    },
  }
}
