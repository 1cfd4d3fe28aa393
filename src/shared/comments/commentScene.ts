import { createContext, useContext } from 'react'
import type { ReplyTarget } from './comment'
import type { CommentList } from './commentList'

/** What all comments of one page have in common. */
export interface CommentScene {
  readonly list: CommentList
  /** Whoever made what is commented on. */
  readonly targetAuthorId: string
  /** For the chats that comments show. */
  readonly targetName: string
  readonly targetAvatarUrl: string
  /** The user may delete every comment. */
  readonly isOwnTarget: boolean
  /** There is nothing to do but read and delete. */
  readonly closed: boolean
  /** The comment that somebody came for. */
  readonly highlightedId: string | undefined
  readonly onReply: (target: ReplyTarget) => void
}

const Scene = createContext<CommentScene | undefined>(undefined)

export const CommentSceneProvider = Scene.Provider

export function useCommentScene(): CommentScene {
  const scene = useContext(Scene)
  if (!scene) throw new Error('a comment outside of its list')
  return scene
}
