import { derivedHolder, stateHolder } from '@/core/holders'

const REST_AFTER_REFUSAL = 1500

export interface BindingPromptInputs {
  /** The dialog; true when the user wants to bind a number now. */
  ask(texts: BindingPromptTexts): Promise<boolean>
  /** The page where a number is bound; true when one is. With `force` it can't be left otherwise. */
  openPage(force: boolean): Promise<boolean>
  now(): number
}

export interface BindingPromptTexts {
  readonly title: string
  readonly message: string
}

/**
 * Asks for a phone number. An answer of the service and the screen that waited for it both ask, so one dialog is
 * open at a time, none stands over the binding page, and a refusal is heard for a moment.
 */
export function createBindingPrompt({ ask, openPage, now }: BindingPromptInputs) {
  /** Prompts and binding pages; a prompt that leads to a page counts twice. */
  const open = stateHolder(0)
  let blockers = 0
  let refusedAt = Number.NEGATIVE_INFINITY

  async function countOpen(show: () => Promise<boolean>): Promise<boolean> {
    open.set((count) => count + 1)
    try {
      return await show()
    } finally {
      open.set((count) => count - 1)
    }
  }
  const openBindPhonePage = (force = false) => countOpen(() => openPage(force))

  return {
    /** True while the user is asked for a number or types it; start-up notices wait for the end of that. */
    isBinding: derivedHolder(() => open.get() > 0, [open]),
    openBindPhonePage,

    /** Keeps the prompt away while another dialog needs an answer first; answers the way to let it come again. */
    block(): () => void {
      let isBlocking = true
      blockers++
      return () => {
        if (isBlocking) blockers--
        isBlocking = false
      }
    },

    /** True when the user went on and has bound a number. */
    async show(texts: BindingPromptTexts, { respectCooldown = false } = {}): Promise<boolean> {
      if (open.get() > 0 || blockers > 0) return false
      if (respectCooldown && now() - refusedAt < REST_AFTER_REFUSAL) return false
      return countOpen(async () => {
        if (await ask(texts)) return openBindPhonePage()
        refusedAt = now()
        return false
      })
    },
  }
}
