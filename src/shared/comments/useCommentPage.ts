import { type RefObject, useCallback, useEffect, useRef } from 'react'
import { type StateHolder, stateHolder, useHolder } from '@/core/holders'
import { type Page, usePageHolder } from '@/core/router'
import type { TextField } from '@/ui/form/TextInput'
import type { CommentTarget, ReplyTarget } from './comment'
import { type CommentList, createCommentList } from './commentList'
import { type CommentWriter, createCommentWriter, type WriterOptions } from './commentWriter'
import { revealComment, scrollToComment } from './highlight'

const LIT_FOR = 3000

interface CommentPage {
  readonly list: CommentList
  readonly writer: CommentWriter
  readonly highlighted: StateHolder<string | undefined>
  /** The comment that was last sent from this page. */
  readonly sentId: StateHolder<string>
  /**
   * Returns whether the comment that the page was opened for was found. Only the first call can return true, so that
   * the comment isn't highlighted again when the user comes back.
   */
  readonly arrive: () => Promise<boolean>
}

/** Creates the comment list and the input of a page. They live as long as the page. */
export function openCommentPage(
  page: Page,
  target: CommentTarget,
  initialCommentId: string,
  options?: WriterOptions & { onRemoved?(): void },
): CommentPage {
  const list = createCommentList(target)
  page.onClose(list.removed.watch(() => options?.onRemoved?.()))
  const wanted = initialCommentId.trim()
  const sentId = stateHolder('')
  let found = wanted ? list.openAt(wanted) : Promise.resolve(false)
  return {
    list,
    writer: createCommentWriter(page, list, {
      ...options,
      onSent(comment) {
        sentId.set(comment.id)
        options?.onSent?.(comment)
      },
    }),
    sentId,
    highlighted: stateHolder<string | undefined>(undefined),
    async arrive() {
      const isFound = await found
      found = Promise.resolve(false)
      return isFound
    },
  }
}

/** Scrolls to the comment that the page was opened for, and focuses the input when the user starts a reply. */
export function useCommentPage(make: (page: Page) => CommentPage, initialCommentId: string) {
  const { list, writer, highlighted, sentId, arrive } = usePageHolder(make)
  const scroller = useRef<HTMLDivElement>(null)
  const field = useRef<TextField>(null)

  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined
    let isSeen = true
    void arrive().then(async (isFound) => {
      if (!isFound || !isSeen) return
      highlighted.set(initialCommentId.trim())
      await scrollToComment(scroller.current, initialCommentId.trim())
      timer = setTimeout(() => highlighted.set(undefined), LIT_FOR)
    })
    return () => {
      isSeen = false
      clearTimeout(timer)
      highlighted.set(undefined)
    }
  }, [arrive, highlighted, initialCommentId])

  useEffect(() => sentId.watch((id) => void revealComment(scroller.current, id)), [sentId])

  // the keyboard may cover the comment that the user is replying to
  useEffect(() => {
    if (!scroller.current) return
    const observer = new ResizeObserver(() => {
      const { replyTo } = writer.state.get()
      if (replyTo) void revealComment(scroller.current, replyTo.replyCommentId ?? replyTo.rootId)
    })
    observer.observe(scroller.current)
    return () => observer.disconnect()
  }, [writer])

  useLeavingTap(scroller, () => {
    writer.reply(undefined)
    field.current?.blur()
  })
  const reply = useCallback(
    (to: ReplyTarget) => {
      writer.reply(to)
      field.current?.focus()
    },
    [writer],
  )
  return { list, writer, scroller, field, reply, highlightedId: useHolder(highlighted) }
}

/** Calls `leave` when the user taps something that isn't a control. */
function useLeavingTap(scroller: RefObject<HTMLElement | null>, leave: () => void) {
  const newest = useRef(leave)
  newest.current = leave
  useEffect(() => {
    const element = scroller.current
    const onClick = ({ target }: MouseEvent) => {
      if (target instanceof Element && !target.closest('button, a, input, textarea')) newest.current()
    }
    element?.addEventListener('click', onClick)
    return () => element?.removeEventListener('click', onClick)
  }, [scroller])
}
