/*
 * Decides when the review of a story ends, who may open the story and which fields lists, authors
 * and players receive. No timer ends a review: `finishReviews` changes the statuses in the world
 * when it is called, and the other functions only read what it left there. `describeStoryDetail`
 * extends the list view of `describeStory` with data from the story's form, and the requested view
 * decides how much of it is included.
 */
import { writeChinaTime } from '@/core/chinaTime'
import { type JsonObject, readObjectList, readText } from '@/core/json'
import { refuse } from '../http/answers'
import type { World } from '../world/makeWorld'
import { NARRATOR } from '../world/plots'
import type { Agent, Person, Story } from '../world/records'
import { FORBIDDEN } from './agentReviews'
import { describeReview } from './describeReview'
import { chaptersIn, storyForm } from './storyForm'

/**
 * In milliseconds, counted from the story's last update. A later `updatedAt` starts the wait
 * again.
 */
const REVIEW_TIME = 15_000

/** Ends the reviews of stories that have waited long enough. Call it before listing stories. */
export function finishReviews(state: World, now: number) {
  for (const story of state.stories.values()) {
    if (story.status !== 'PENDING_REVIEW' || now < story.updatedAt + REVIEW_TIME) continue
    // Tests the whole form as one JSON string, so text nested in chapters or characters is covered
    // without visiting each field.
    const isForbidden = FORBIDDEN.test(JSON.stringify(story.form))
    story.status = isForbidden ? 'REJECTED' : 'PUBLISHED'
    // Publishing sets the reason to undefined, which clears the one from an earlier rejection.
    story.reviewReason = isForbidden ? '故事里有站外联系方式，请删除后重新提交' : undefined
    // Records when the wait was over, not when this function ran. A story updated at 12:00:00 gets
    // 12:00:15, even if nobody lists stories until an hour later.
    story.reviewedAt = story.updatedAt + REVIEW_TIME
  }
}

/**
 * Returns a story if the user may open it. Otherwise refuses the request. Only users who have played the story get the
 * reason.
 */
export function openStory(state: World, user: Person, id: string): Story {
  const story = state.stories.get(id)
  // Authors can open their own stories in every status, including rejected ones.
  if (story?.status === 'PUBLISHED' || story?.authorId === user.id) return story
  // Searches the saves, not the story, because saves still hold the id of a story that has been
  // deleted.
  const hasPlayed = [...state.storySaves.values()].some(({ userId, storyId }) => userId === user.id && storyId === id)
  // Users without a save get the same answer for an unknown id as for an unpublished story, so
  // they can't tell whether it exists. This check must stay ahead of the two that give reasons.
  if (!hasPlayed) throw refuse(404, '故事不存在')
  if (!story) throw refuse(404, '作者已经删除了这个故事')
  throw refuse(404, story.status === 'PENDING_REVIEW' ? '作者更新了故事，审核通过后就能打开' : '作者下架了这个故事')
}

/** A story as lists show it. */
export const describeStory = (state: World, story: Story) => ({
  story_id: story.id,
  author_name: state.people.get(story.authorId)?.name,
  title: story.title,
  cover_url: story.coverUrl,
  introduction: story.introduction,
  status: story.status,
  participant_count: readObjectList(storyForm(story, state.agents).characters, (member) => member).length,
  play_count: story.plays,
  update_time: writeChinaTime(story.updatedAt),
  review_reason: story.reviewReason ?? null,
})

/** An agent in the list from which authors choose their characters. */
export const describeStoryAgent = (agent: Agent) => ({
  model_id: agent.id,
  model_name: agent.name,
  avatar_url: agent.avatarUrl,
  model_introduction: agent.introduction,
  status: agent.status === 'PRIVATE' ? 0 : 1,
  pre_status: describeReview(agent).pre_status,
})

/** Authors see everything. Players don't see the instructions for the narrator and the characters' secrets. */
export function describeStoryDetail(state: World, story: Story, user: Person, view: 'author' | 'player') {
  const form = storyForm(story, state.agents)
  // Depends on the view alone, not on `user`: an author who asks for the player view gets what
  // players get.
  const seesAll = view === 'author'

  const members = readObjectList(form.characters, (member): JsonObject => {
    const agent = state.agents.get(readText(member.model_id))
    // The order matters. The form's copies of name, picture and introduction come first, and the
    // current data of the agent replaces them if it is still in the world. Otherwise the copies
    // remain, and the two status fields are missing.
    return {
      model_id: member.model_id,
      model_name: member.name,
      avatar_url: member.avatar_url,
      model_introduction: member.introduction,
      ...(agent && describeStoryAgent(agent)),
      story_role: member.story_role,
      custom_character: member.custom === true,
      ...(seesAll && {
        secret: member.secret,
        sex: member.sex,
        persona: member.persona,
        external_story_grant: agent !== undefined && agent.authorId !== user.id,
      }),
    }
  })
  // Players get only the titles of the chapters, and the neutral fields of the form. The version
  // differs as well: authors see `version`, players see `edition`, and a missing number becomes 1.
  return {
    ...describeStory(state, story),
    author_id: story.authorId,
    background_url: form.background_url,
    background_music_id: form.background_music_id,
    background_music_name: form.background_music_name,
    background_music_url: form.background_music_url,
    story_type: form.story_type,
    chapters: seesAll ? form.chapters : chaptersIn(form).map(({ title }) => ({ title })),
    player_role: form.player_role,
    ...(seesAll && { scene_setting: form.scene_setting, director_rules: form.director_rules }),
    version: (seesAll ? story.version : story.edition) ?? 1,
    owner: story.authorId === user.id,
    playable: story.status === 'PUBLISHED' || story.authorId === user.id,
    characters: members,
    opening_messages: readObjectList(form.opening_messages, ({ model_id, content }) => {
      // Looks in the members built above, so a line shows the same current name and picture as the
      // character list. The narrator gets a fixed name instead. The ids of the lines contain their
      // position, so they shift if a line is inserted before them.
      const speaker = members.find((member) => member.model_id === model_id)
      return {
        model_id,
        model_name: model_id === NARRATOR ? '旁白' : speaker?.model_name,
        avatar_url: speaker?.avatar_url,
        content,
      }
    }).map((line, place) => ({ id: `opening-${story.id}-${place}`, ...line })),
  }
}
