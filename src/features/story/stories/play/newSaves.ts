import { perUser } from '@/core/perUser'
import { CLOCK_ERROR_MS, serviceTime } from '@/core/signing'
import { createRepeatable, setSurely } from '@/shared/outbox'
import type { StorySave } from '../records/storySave'
import { fetchStorySaves } from '../saves/api'
import { createStorySave, fetchStorySave, forkStorySave, playCardAnew, type StoryPlayer } from './api'

/** What is being played, if anything: the new save takes its place. */
type Open = Pick<StorySave, 'storyId'> & { readonly conversationId?: string | undefined }

const makings = perUser(() => createRepeatable<StorySave>())

/** However often it is tried, one save comes of it: the story's list tells what a lost answer would have said. */
function makeOnce(what: string, { storyId, conversationId }: Open, send: (requestId: string) => Promise<StorySave>) {
  const since = serviceTime() - CLOCK_ERROR_MS
  // asked for while another save is open, it is another one
  return makings.run(`${storyId} ${conversationId} ${what}`, send, async () => {
    const made = (await fetchStorySaves(storyId)).find(
      (save) => save.current && save.conversationId !== conversationId && (save.createdAt?.getTime() ?? 0) > since,
    )
    return made && fetchStorySave(made.conversationId)
  })
}

/** A copy of the open save, up to one line or with all. */
export const branchSave = (open: Open, messageId?: string): Promise<StorySave> =>
  makeOnce(`fork ${messageId}`, open, (requestId) => forkStorySave(open.conversationId ?? '', messageId, requestId))

export const beginStory = (open: Open, player?: StoryPlayer): Promise<StorySave> =>
  makeOnce(`new ${JSON.stringify(player)}`, open, (requestId) => createStorySave(open.storyId, player, requestId))

/** A card from its beginning. */
export const beginCard = (open: Open, cardId: string): Promise<StorySave> =>
  makeOnce('new', open, (requestId) => playCardAnew(cardId, requestId))

/** The current save goes on, if there is one. */
export const continueStory = (storyId: string, player: StoryPlayer): Promise<StorySave> =>
  setSurely(() => createStorySave(storyId, player))
