import { stateHolder } from '@/core/holders'
import type { CommentTarget } from './comment'

/** The comment that came or went last, without answers: lists that were counted before it show its target, too. */
export const countedComment = stateHolder<{ readonly target: CommentTarget; readonly by: 1 | -1 } | undefined>(
  undefined,
)
