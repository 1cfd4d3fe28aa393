/*
 * Turns the short sketches of people, agents, posts, stories and chats into full records. The
 * order matters: agents need the visitors that are worked out from the people, and posts, stories
 * and chats look up their agents by name. Times count back from one `now`, and varied numbers come
 * from `chanceOf`, which gets an id, name or title, so that the sample world stays alike from one
 * start to the next.
 */
import { chanceOf } from './chance'
import { daysBefore } from './daysBefore'
import type { SceneName } from './pictures/scenes'
import { samplePlot } from './plots'
import { openPurse } from './purse'
import type { Agent, Chat, Comment, Person, Post, Story } from './records'
import { AGENTS } from './sampleAgents'
import { PEOPLE, type PersonSketch } from './samplePeople'
import { PERSONAS } from './samplePersonas'
import { CHATS, POSTS } from './samplePosts'
import { STORIES } from './sampleStories'
import { writtenAt } from './writtenAt'

// Makes the records of the sample world from the sketches in the files `sample….ts`.

const MINUTE = 60_000
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR
/** The average number of messages that a person writes to an agent. */
const LINES_EACH = 6

/** The main color of each place, for the page around a picture. */
const COLORS: Record<SceneName, string> = {
  sea: '#14264A',
  hills: '#4B4A74',
  city: '#2A1F52',
  rain: '#1F3242',
  lanterns: '#4A1E2C',
  forest: '#12332F',
  space: '#171838',
  study: '#3D2618',
  blossom: '#7A6A92',
  snow: '#41587F',
  dunes: '#6B3A58',
  deep: '#0E4560',
  lights: '#3B2870',
}

/** The time at which the world begins, and the source of its ids. */
export interface Beginning {
  /**
   * Read from the clock once, so that the times of all records made from it fit together.
   */
  readonly now: number
  nextId(): string
}

/** The purses use `clock`, because people still pay from them later. */
export const makePeople = (now: number, clock: () => number): Person[] =>
  PEOPLE.map(({ energy = 100, blocks = [], ...sketch }, index): Person => {
    const chance = chanceOf(sketch.id)
    // Depends on the position in the list: the third person gets 66284 and the account `lt66284`.
    // Somebody inserted before them would change both.
    const displayId = String(66_210 + index * 37)
    // Only the first twelve people can be followed, and nobody follows themselves.
    const known = PEOPLE.slice(0, 12).filter(({ id }) => id !== sketch.id && chance.between(0, 1) < 0.4)
    // A block counts in both directions, whichever of the two sketches names it. It is applied
    // after the choice of `known`, so it doesn't change who else is followed.
    const isApart = (other: PersonSketch) => blocks.includes(other.id) || other.blocks?.includes(sketch.id)
    // Follows are at most 300 days old and accounts at least 310, so nobody follows anybody before
    // both have joined. Several blocks are 3, 37, 71… days old. Only people with a phone number
    // get a password.
    return {
      ...sketch,
      personas: sketch.id === '20001' ? PERSONAS.map((persona) => ({ ...persona })) : [],
      purse: openPurse({ energy, copper: 260, virtual: 1800, voice: 600 }, clock),
      displayId,
      account: `lt${displayId}`,
      password: sketch.phone && 'lanting1',
      avatarUrl: `/media/people/${sketch.id}.jpg`,
      follows: new Map(
        known
          .filter((other) => !isApart(other))
          .map(({ id }) => [id, now - chanceOf(`${sketch.id} follows ${id}`).between(1, 300) * DAY]),
      ),
      blocked: new Map(blocks.map((id, index) => [id, now - (index * 34 + 3) * DAY])),
      // earlier than everything that they have made
      createdAt: daysBefore(now, Math.round(chance.between(310, 900)), sketch.id),
    }
  })

/** `visitorsTo` lists the people who may have seen an author's agents. Some of them like these. */
export const makeAgents = (now: number, visitorsTo: (authorId: string) => readonly string[]): Agent[] =>
  AGENTS.map(({ scene, looks, author, kind = 'STANDARD', reviews, ...sketch }, index): Agent => {
    // Ids follow the order of the sketches, from 10001. Add new agents at the end, because tests
    // and addresses of pictures use these ids.
    const id = String(10_001 + index)
    const chance = chanceOf(sketch.name)
    // Without an author in the sketch, the first twelve people take turns: index 11 belongs to
    // 20012, and index 12 to 20001 again.
    const authorId = author ?? String(20_001 + (index % 12))
    // only its author has seen an agent that isn't public
    const isSeen = !sketch.status
    // Squaring favours small numbers: the middle of the range, 56.5, gives about 3,192 likes,
    // while the top gives 12,100.
    const likes = isSeen ? Math.round(chance.between(3, 110) ** 2) : 0
    // Follows from the likes, so that a popular agent is also talked to a lot. An agent that
    // nobody has seen gets 0 here, and therefore also 0 `lines`.
    const connections = Math.round(likes * chance.between(6, 30))
    const createdAt = daysBefore(now, isSeen ? Math.round(chance.between(2, 300)) : 3, sketch.name)
    // 20001 is added by hand to every fifth agent, because `visitorsOf` returns only background
    // people. Of the visitors, one in four is left out, at a place that shifts with the agent: for
    // index 1 those at 3, 7 and 11. The last filter empties the whole list for an agent that isn't
    // public.
    const likers = [
      ...(index % 5 === 0 ? ['20001'] : []),
      ...visitorsTo(authorId).filter((_, visitor) => (index + visitor) % 4 > 0),
    ].filter(() => isSeen)
    // The time of a like is a share of the agent's age. Dividing by 1001 keeps that share below 1,
    // so no like lies in the future. The looks of men are copied before they are marked, which
    // leaves the sketches unchanged.
    return {
      ...sketch,
      id,
      kind,
      authorId,
      avatarUrl: `/media/agents/${id}-face.jpg`,
      pictureUrl: `/media/agents/${id}.jpg`,
      videoUrl: scene === 'space' ? '/media/videos/lights.mp4' : undefined,
      portrait: { scene, looks: sketch.gender === '男' ? looks.map((look) => ({ ...look, isMan: true })) : looks },
      reviewNotes: reviews?.map(({ hoursAgo, ...note }) => ({ ...note, at: now - hoursAgo * HOUR })),
      color: COLORS[scene],
      likedBy: new Map(
        likers.map((person) => [person, createdAt + ((now - createdAt) * chance.between(0, 1000)) / 1001]),
      ),
      likes,
      connections,
      lines: connections * LINES_EACH,
      pastLines: connections * LINES_EACH,
      createdAt,
      comments: [],
    }
  })

/**
 * Builds threads of one level from a flat list: a line that begins with `↳ ` answers the last
 * comment before it that doesn't.
 */
function makeComments(lines: [string, string][], since: number, nextId: () => string): Comment[] {
  const comments: Comment[] = []
  for (const [index, [authorId, line]] of lines.entries()) {
    const text = line.replace(/^↳ /, '')
    // Replies count as well, so the third line is 33 minutes after `since`, whatever it answers.
    const createdAt = since + (index + 1) * 11 * MINUTE
    const comment: Comment = { id: nextId(), authorId, text, createdAt, likedBy: new Map(), replies: [] }
    // The text equals the line only if there was no arrow to remove. A reply with no comment
    // before it is dropped.
    if (text === line) comments.push(comment)
    else comments.at(-1)?.replies.push(comment)
  }
  return comments
}

export const makePosts = ({ now, nextId }: Beginning, agentNamed: (name: string) => Agent): Post[] =>
  POSTS.map(({ author, scene, agent, poll, hoursAgo, hour, comments, ...sketch }): Post => {
    const createdAt = writtenAt({ hoursAgo, hour }, now)
    // Taken before the comments get theirs, so a post has a lower id than its comments. The
    // address of its picture contains it, too.
    const id = nextId()
    // A poll with three options starts with 41, 58 and 75 votes. These are bare counts: `votes`,
    // which is empty, names nobody for them.
    return {
      ...sketch,
      id,
      authorId: author,
      pictureUrl: scene && `/media/scenes/${scene}-${id}.jpg`,
      agentId: agentNamed(agent).id,
      poll: poll && { ...poll, counts: poll.options.map((_, index) => 41 + index * 17), votes: new Map() },
      likedBy: new Map(),
      comments: makeComments(comments, createdAt, nextId),
      createdAt,
    }
  })

export const makeStories = (now: number, agentNamed: (name: string) => Agent): Story[] =>
  STORIES.map(({ author, scene, roles, plot, ...sketch }, index): Story => {
    const id = String(50_001 + index)
    const chance = chanceOf(sketch.title)
    // Each role must be the name of an existing agent, since reading the `id` of one that isn't
    // found throws. The comments stay empty here; `makeWorld` adds them afterwards.
    return {
      ...sketch,
      id,
      authorId: author,
      coverUrl: `/media/covers/${id}-${scene}.jpg`,
      agentIds: roles.map((name) => agentNamed(name).id),
      plot: samplePlot(plot),
      status: 'PUBLISHED',
      plays: Math.round(chance.between(9, 260) ** 2),
      comments: [],
      updatedAt: now - Math.round(chance.between(4, 900)) * HOUR,
    }
  })

/** A chat with nothing but the agent's greeting. */
export function startChat(userId: string, { id: agentId, greeting = '你好。' }: Agent, at: number, id: string): Chat {
  // The default greeting replaces only a missing one; an empty greeting stays empty. The greeting
  // counts as read.
  return { userId, agentId, unread: 0, messages: [{ id, from: 'agent', text: greeting, createdAt: at }] }
}

export const makeChats = ({ now, nextId }: Beginning, agentNamed: (name: string) => Agent): Chat[] =>
  CHATS.map(({ agent, metDaysAgo, unread, hoursAgo, lines }): Chat => {
    const end = now - hoursAgo * HOUR
    // also an hour earlier in the day, because the chat shows times without the day
    const chat = startChat('20001', agentNamed(agent), end - metDaysAgo * DAY - HOUR, nextId())
    // The lines take turns, beginning with the user, because the agent has already spoken in the
    // greeting. They are two minutes apart: of four lines, the first is 8 minutes before `end` and
    // the last 2.
    for (const [index, text] of lines.entries())
      chat.messages.push({
        id: nextId(),
        from: index % 2 === 0 ? 'user' : 'agent',
        text,
        createdAt: end - (lines.length - index) * 2 * MINUTE,
      })
    return { ...chat, unread }
  })
