import { type RefObject, useLayoutEffect } from 'react'
import { stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { withReturned } from './returnedWords'
import type { TalkListHandle } from './TalkList'

/** What a conversation can do with its page. */
export interface TalkView extends TalkListHandle {
  focusInput(): void
  blurInput(): void
}

const NO_VIEW: TalkView = { focusInput() {}, blurInput() {}, scrollToNewest() {} }

/** The common part of the state of all conversations. */
export function createTalkStore(page: Page) {
  const input = stateHolder('')
  let view = NO_VIEW
  let run = 0
  /** For requests that add to the current messages. Returns a function that says whether these are still shown. */
  const joinRun = () => {
    const mine = run
    return () => page.alive && mine === run
  }
  return {
    page,
    /** The text in the input. Typing sets it; drafts and failed messages come back through it. */
    input,

    view: (): TalkView => view,
    /** Called by the page while it is shown. Returns a function that ends this. */
    attachView(next: TalkView): () => void {
      view = next
      return () => {
        if (view === next) view = NO_VIEW
      }
    },

    /**
     * Call this before loading the messages. Returns a function that says whether no newer load has begun since. Check
     * it after each `await`, and drop the answer if it returns false.
     */
    beginRun(): () => boolean {
      run++
      return joinRun()
    },
    joinRun,

    /** Gives a text back to the user without touching what was typed meanwhile. */
    returnText(text: string, earlier?: readonly string[]) {
      if (text) input.set((typed) => withReturned(typed, text, earlier))
    },
  }
}

interface Field {
  focus(): void
  blur(): void
}

/** Gives a conversation access to the input and the list of its page. */
export function useTalkView(
  { attachView }: { attachView(view: TalkView): () => void },
  input: RefObject<Field | null>,
  list: RefObject<TalkListHandle | null>,
) {
  useLayoutEffect(
    () =>
      attachView({
        focusInput: () => input.current?.focus(),
        blurInput: () => input.current?.blur(),
        scrollToNewest: () => list.current?.scrollToNewest(),
      }),
    [attachView, input, list],
  )
}
