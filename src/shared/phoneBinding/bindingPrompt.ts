import { derivedHolder, stateHolder } from '@/core/holders'

const REST_AFTER_REFUSAL = 1500

export interface BindingPromptInputs {
  /** Shows the dialog. Returns true if the user wants to bind a number now. */
  ask(texts: BindingPromptTexts): Promise<boolean>
  /**
   * Opens the page for binding a number. Returns true if one was bound. With `force`, the user can't leave it before.
   */
  openPage(force: boolean): Promise<boolean>
  now(): number
}

export interface BindingPromptTexts {
  readonly title: string
  readonly message: string
}

/**
 * Asks the user for a phone number. A refusal of the service can lead here twice: from the request itself and from the
 * page that has sent it. So only one dialog is open at a time, and none over the binding page. After a "no", the next
 * prompt is skipped for a moment.
 */
export function createBindingPrompt({ ask, openPage, now }: BindingPromptInputs) {
  /** The number of open prompts and binding pages. A prompt that has led to a page counts twice. */
  const open = stateHolder(0)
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
    /** True while a prompt or the binding page is open. Notices at the start of the app wait for the end of this. */
    isBinding: derivedHolder(() => open.get() > 0, [open]),
    openBindPhonePage,

    /** Returns true if the user has bound a number. */
    async show(texts: BindingPromptTexts, { respectCooldown = false } = {}): Promise<boolean> {
      if (open.get() > 0) return false
      if (respectCooldown && now() - refusedAt < REST_AFTER_REFUSAL) return false
      return countOpen(async () => {
        if (await ask(texts)) return openBindPhonePage()
        refusedAt = now()
        return false
      })
    },
  }
}
