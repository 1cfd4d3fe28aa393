import { stateHolder } from '@/core/holders'
import type { CommentTarget } from './comment'

/** The last comment that was added or deleted, apart from replies. Lists use it to correct their comment counts. */
export const countedComment = stateHolder<{ readonly target: CommentTarget; readonly by: 1 | -1 } | undefined>(
  undefined,
)
