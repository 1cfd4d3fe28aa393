/*
 * Holds the title and pictures shown above a shared chat, and asks the service for those that are
 * missing. The look starts with the trimmed values of the record, so it can be shown at once. A
 * later call of complete replaces it in one step, or leaves it alone if the request fails.
 */
import { pickMessageTextOr } from '@/core/fields'
import { stateHolder, type Watchable } from '@/core/holders'
import type { SharedRecord } from '@/shared/sharedRecord/sharedRecord'
import { fetchRecordTarget } from '../api'

export type SharedRecordTarget = Omit<SharedRecord, 'messages'>

export interface SharedRecordLook {
  readonly title: string
  readonly avatarUrl: string
  readonly backgroundUrl: string
}

/**
 * Lets codes that differ only in case or outer spaces compare as equal.
 */
const codeOf = (text: string) => text.trim().toLowerCase()

/**
 * The cover fields come last, so a cover is used only if there is no real background.
 */
const BACKGROUNDS = ['background_url', 'bg_url', 'bgUrl', 'backgroundUrl', 'cover_url', 'coverUrl']

/** Loads the chat's name and pictures if the shared record doesn't contain them. */
export function createSharedRecord(target: SharedRecordTarget) {
  const { agentId, targetType, profileType } = target
  const look = stateHolder<SharedRecordLook>({
    title: target.agentName.trim(),
    avatarUrl: target.agentAvatarUrl.trim(),
    backgroundUrl: target.backgroundUrl.trim(),
  })

  async function complete() {
    const { title, avatarUrl, backgroundUrl } = look.get()
    // A missing avatar alone doesn't cause a request: a title and a background are enough to stop
    // here.
    if ((title && backgroundUrl) || !agentId.trim()) return
    // A story is recognised by its target type and takes precedence over the profile type, which
    // only separates the two other kinds.
    const isStory = codeOf(targetType) === 'story'
    const isMicroChat = ['deziv', 'simulated'].includes(codeOf(profileType))
    try {
      const found = await fetchRecordTarget(isStory ? 'story' : isMicroChat ? 'microChat' : 'agent', agentId.trim())
      const pick = (keys: string[]) => pickMessageTextOr(found, keys, '')
      look.set({
        title: title || pick(isStory ? ['title', 'story_title', 'name'] : ['model_name', 'modelName', 'name']),
        avatarUrl: avatarUrl || pick(['avatar_url', 'avatarUrl']),
        // an agent's cover picture isn't the background of the chat
        backgroundUrl: backgroundUrl || (codeOf(targetType) === 'model' ? '' : pick(BACKGROUNDS)),
      })
    } catch (error) {
      // the messages can be read without it
      console.debug('聊天记录资料加载失败', error)
    }
  }

  return { look: look as Watchable<SharedRecordLook>, complete }
}
