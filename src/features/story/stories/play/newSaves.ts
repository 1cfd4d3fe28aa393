import { perUser } from '@/core/perUser'
import { CLOCK_ERROR_MS, serviceTime } from '@/core/signing'
import { createRepeatable, setSurely } from '@/shared/outbox'
import type { StorySave } from '../records/storySave'
import { fetchStorySaves } from '../saves/api'
import { createStorySave, fetchStorySave, forkStorySave, playCardAnew, type StoryPlayer } from './api'

/** The story, and the save that is open at the moment, if any. */
type Open = Pick<StorySave, 'storyId'> & { readonly conversationId?: string | undefined }

const makings = perUser(() => createRepeatable<StorySave>())

/** Creates only one save, however often the user tries. After a lost answer, it is found in the story's list. */
function makeOnce(what: string, { storyId, conversationId }: Open, send: (requestId: string) => Promise<StorySave>) {
  const since = serviceTime() - CLOCK_ERROR_MS
  // the key contains the open save: if that has changed, the user wants another new one
  return makings.run(`${storyId} ${conversationId} ${what}`, send, async () => {
    const made = (await fetchStorySaves(storyId)).find(
      (save) => save.current && save.conversationId !== conversationId && (save.createdAt?.getTime() ?? 0) > since,
    )
    return made && fetchStorySave(made.conversationId)
  })
}

/** Copies the open save, up to a line or completely. */
export async function branchSave(open: Open, messageId?: string): Promise<StorySave> {
  const send = (requestId: string) => forkStorySave(open.conversationId ?? '', messageId, requestId)
  return { ...(await makeOnce(`fork ${messageId}`, open, send)), isNewBranch: true }
}

export const beginStory = (open: Open, player?: StoryPlayer): Promise<StorySave> =>
  makeOnce(`new ${JSON.stringify(player)}`, open, (requestId) => createStorySave(open.storyId, player, requestId))

/** Starts a card from its beginning. */
export const beginCard = (open: Open, cardId: string): Promise<StorySave> =>
  makeOnce('new', open, (requestId) => playCardAnew(cardId, requestId))

/** Continues the current save, or creates one. */
export const continueStory = (storyId: string, player: StoryPlayer): Promise<StorySave> =>
  setSurely(() => createStorySave(storyId, player))
