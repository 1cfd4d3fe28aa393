import { createContext, useContext } from 'react'
import type { ReplyTarget } from './comment'
import type { CommentList } from './commentList'

/** What all comments on one page share. */
export interface CommentScene {
  readonly list: CommentList
  /** The author of the post, agent or story. */
  readonly targetAuthorId: string
  /** Name and picture of the agent, for comments that contain chat messages. */
  readonly targetName: string
  readonly targetAvatarUrl: string
  /** The user is the author, who may delete every comment. */
  readonly isOwnTarget: boolean
  /** The author has closed the comments: they can only be read and deleted. */
  readonly closed: boolean
  /** The comment that the page was opened for, for a moment after it was found. */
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
