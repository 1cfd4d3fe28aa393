import { type RefObject, useLayoutEffect } from 'react'
import { stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { withReturned } from './returnedWords'
import type { TalkListHandle } from './TalkList'

/** What the page does for its talk. */
export interface TalkView extends TalkListHandle {
  focusInput(): void
  blurInput(): void
}

const NO_VIEW: TalkView = { focusInput() {}, blurInput() {}, scrollToNewest() {} }

/** What every open talk has, whoever speaks in it and however it is sent. */
export function createTalkStore(page: Page) {
  const input = stateHolder('')
  let view = NO_VIEW
  let run = 0
  /** For what adds to the present messages and goes with them. */
  const joinRun = () => {
    const mine = run
    return () => page.alive && mine === run
  }
  return {
    page,
    /** The text in the input. Typing sets it; drafts and failed messages come back through it. */
    input,

    view: (): TalkView => view,
    /** The page gives its view while it is drawn; answers the way to take it back. */
    attachView(next: TalkView): () => void {
      view = next
      return () => {
        if (view === next) view = NO_VIEW
      }
    },

    /**
     * All that loads the messages shares one count: an answer that was asked for before the newest run is dropped. Asked
     * after each wait.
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

/** Lets a talk use the input and the list of its page. */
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
