import { stateHolder } from '@/core/holders'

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
  const showing = stateHolder(false)
  let blockers = 0
  let pages = 0
  let refusedAt = Number.NEGATIVE_INFINITY

  async function openBindPhonePage(force = false): Promise<boolean> {
    pages++
    try {
      return await openPage(force)
    } finally {
      pages--
    }
  }

  return {
    /** True while the dialog is open; start-up notices wait for its end. */
    showing,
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
      if (showing.get() || blockers > 0 || pages > 0) return false
      if (respectCooldown && now() - refusedAt < REST_AFTER_REFUSAL) return false
      showing.set(true)
      try {
        if (await ask(texts)) return await openBindPhonePage()
        refusedAt = now()
        return false
      } finally {
        showing.set(false)
      }
    },
  }
}
