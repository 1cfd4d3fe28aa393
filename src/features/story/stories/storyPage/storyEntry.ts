import { encodePathSegment } from '@/core/api'
import { asyncHolder, type StateHolder, stateHolder, type Watchable } from '@/core/holders'
import { type Page, router } from '@/core/router'
import { userProfile } from '@/shared/people/userProfile'
import { unsavedTexts } from '@/shared/unsavedTexts'
import { showToast, tellFailure } from '@/ui/feedback'
import { cutGraphemes } from '@/ui/text/graphemes'
import { beginStory, continueStory } from '../play/newSaves'
import type { StorySaveEntry } from '../records/storySave'
import { fetchStorySaves } from '../saves/api'
import type { SavesAnswer, SavesInput } from '../saves/savesList'
import { fetchEndings, fetchStoryDetail } from './api'

export const LONGEST_PLAYER_NAME = 20

/** A story before it is played: its details, the user's name and role in it, and the ways to start it. */
export function createStoryEntry(page: Page, storyId: string, openSaves: (input: SavesInput) => Promise<SavesAnswer>) {
  const detail = asyncHolder(() => fetchStoryDetail(storyId))
  // The story is shown without waiting for these two. If a reload fails, their old values stay.
  const saves = asyncHolder(() => fetchStorySaves(storyId))
  const endings = asyncHolder(() => fetchEndings(storyId))
  const playerName = stateHolder('')
  const playerRole = stateHolder('')
  /** The keys under which the typed name and role are kept until the user starts to play. */
  const namePlace = `story name ${storyId}`
  const rolePlace = `story role ${storyId}`
  const entering = stateHolder(false)
  const startsAnew = stateHolder(false)

  async function load() {
    await Promise.all([detail.refresh(), unsavedTexts.ready()])
    const { value: story, error } = detail.state.get()
    if (!page.alive || !story) return
    if (error) tellFailure(error, '刷新失败，已保留上次内容', showToast)
    if (!playerRole.get()) playerRole.set(unsavedTexts.read(rolePlace) ?? story.playerRole)
    await Promise.all([saves.refresh(), endings.refresh()])
  }

  async function prefillName() {
    await Promise.all([userProfile.ensure(), unsavedTexts.ready()])
    const name = unsavedTexts.read(namePlace) ?? userProfile.state.get().value?.userName.trim()
    if (page.alive && name && !playerName.get().trim()) playerName.set(cutGraphemes(name, LONGEST_PLAYER_NAME))
  }

  /** Shows what the user types, and keeps it until it is used. */
  const typeInto = (field: StateHolder<string>, place: string) => (text: string) => {
    field.set(text)
    if (text.trim()) unsavedTexts.keep(place, text)
    else unsavedTexts.drop(place)
  }

  /** Opens a save, and loads the story again when the user returns. */
  async function play(conversationId: string) {
    await router.push(`/stories/chat/${encodePathSegment(conversationId)}`)
    if (page.alive) void load()
  }

  void load()
  void prefillName()

  return {
    detail: detail.state,
    saves: saves.state,
    endings: endings.state,
    playerName: playerName as Watchable<string>,
    playerRole: playerRole as Watchable<string>,
    changeName: typeInto(playerName, namePlace),
    describeRole: typeInto(playerRole, rolePlace),
    entering,
    startsAnew: startsAnew as Watchable<boolean>,
    toggleStartsAnew: () => startsAnew.set((is) => !is),
    load,

    /** Continues the current save. Creates a new one if there is none, or if `isNew` is true. */
    async enter(isNew: boolean): Promise<void> {
      if (entering.get() || !detail.state.get().value) return
      entering.set(true)
      try {
        const player = { playerName: playerName.get(), playerRole: playerRole.get() }
        const open = currentSaveOf(saves.state.get().value ?? [])
        const { conversationId } = await (isNew
          ? beginStory({ storyId, conversationId: open?.conversationId }, player)
          : continueStory(storyId, player))
        // a continued save has its own name and role, so the typed ones are kept for later
        if (isNew || !open) for (const place of [namePlace, rolePlace]) unsavedTexts.drop(place)
        if (!page.alive) return
        startsAnew.set(false)
        const playing = play(conversationId)
        entering.set(false)
        await playing
      } catch (error) {
        if (page.alive) tellFailure(error, '进入故事失败', showToast)
      } finally {
        entering.set(false)
      }
    },

    async chooseSave(): Promise<void> {
      const { save, isChanged } = await openSaves({ storyId })
      if (!page.alive) return
      // The request may have taken so long that the user is on another page by now.
      if (save && page.isCurrent()) await play(save.conversationId)
      else if (save || isChanged) void load()
    },

    /** For the story's author. If the story was deleted in the editor, this page closes, too, and tells its opener. */
    async edit(): Promise<void> {
      const result = await router.push(`/stories/editor/${encodePathSegment(storyId)}`)
      if (result === true) page.close(true)
      else if (page.alive) void load()
    },
  }
}

export type StoryEntry = ReturnType<typeof createStoryEntry>

/** The save that "继续故事" opens. */
export const currentSaveOf = (saves: readonly StorySaveEntry[]): StorySaveEntry | undefined =>
  saves.find(({ current }) => current) ?? saves[0]
