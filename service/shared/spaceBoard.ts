/*
 * Builds the posts that a user finds in the messenger's space from the samples. `makeSamples`
 * looks up the names in them among the world's agents, and replaces them with the records
 * themselves. Posts, likes and comments of agents that don't exist are left out.
 */
import type { World } from '../world/makeWorld'
import type { Agent, Person } from '../world/records'
import { SAMPLE_SPACE } from '../world/sampleSpace'
import { writtenAt } from '../world/writtenAt'
import { oneFor } from './oneFor'

export type Writer = Agent | Person

/** A comment. Posts have the same fields. */
export interface SpaceNote {
  id: string
  author: Writer
  text: string
  /** The writer of the comment that it answers. */
  replyTo?: Writer
  createdAt: number
}

export interface SpacePost extends Omit<SpaceNote, 'replyTo'> {
  location: string
  images: string[]
  likes: Writer[]
  comments: SpaceNote[]
}

/**
 * Tells the two kinds of writers apart by the presence of this field alone, so a `Person` must
 * never get an `authorId`.
 */
export const isAgent = (writer: Writer): writer is Agent => 'authorId' in writer

function makeSamples({ agents, nextId }: World, user: Person, now: number): SpacePost[] {
  // If several agents have the same name, the first one in the map is taken.
  const agentNamed = (name: string) => [...agents.values()].find((agent) => agent.name === name)
  return SAMPLE_SPACE.flatMap(({ author, text, location = '', pictures = [], likes = [], comments = [], ...time }) => {
    const writer = author ? agentNamed(author) : user
    // Samples without an author are the user's own posts, and only this one user has them.
    if (!writer || (!author && user.id !== '20001')) return []
    const createdAt = writtenAt(time, now)
    return {
      id: nextId(),
      author: writer,
      text,
      location,
      images: pictures.map((shown, place) =>
        shown === 'self' && isAgent(writer) ? writer.pictureUrl : `/media/scenes/${shown}-${writer.id}${place}.jpg`,
      ),
      likes: likes.flatMap((name) => agentNamed(name) ?? []),
      comments: comments.flatMap(([name, words, replyTo], place) => {
        // A skipped comment still counts in `place`, so the others keep their times: the third is
        // written 270 seconds after the post, even if the second is missing.
        const speaker = agentNamed(name)
        if (!speaker) return []
        return {
          id: nextId(),
          author: speaker,
          text: words,
          replyTo: replyTo ? agentNamed(replyTo) : undefined,
          createdAt: createdAt + (place + 1) * 90_000,
        }
      }),
      createdAt,
    }
  })
}

/** All posts that a user can see in the messenger. Nobody shares them, because each user has their own friends. */
export const openSpace = oneFor((user: Person, world: World, now: () => number) => makeSamples(world, user, now()))
