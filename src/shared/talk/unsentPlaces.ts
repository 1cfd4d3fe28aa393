interface Line {
  readonly id: string
}

interface Unsent<M> {
  readonly message: M
  /** The id of the newest message when it was sent, if that was stored. */
  readonly after: string
}

/**
 * Keeps messages that are being sent or have failed at the position where they were written, while the conversation
 * continues below them.
 */
export function createUnsentPlaces<M extends Line>() {
  /** For each message the id of the one before it; empty for the first one. */
  const before = new Map<string, string>()

  const giveWay = (id: string, other: string) => {
    for (const [follower, leader] of before) if (leader === id) before.set(follower, other)
  }

  /** If the message before it is gone, it takes that one's position. */
  function findPlace(all: readonly M[], leader: string | undefined): number {
    if (leader === undefined) return all.length
    if (leader === '') return 0
    const index = all.findIndex(({ id }) => id === leader)
    return index < 0 ? findPlace(all, before.get(leader)) : index + 1
  }

  return {
    /** The message is being sent, perhaps again, after the message `leader`. */
    say(id: string, leader: string) {
      giveWay(id, before.get(id) ?? '')
      before.set(id, leader)
    },

    /** The service has it, with the id `name`. */
    settle(id: string, name: string) {
      giveWay(id, name)
      before.delete(id)
    },

    /** `unsent` must be in the order in which the messages were first sent. */
    insert(messages: readonly M[], unsent: readonly Unsent<M>[]): M[] {
      const all = [...messages]
      const inserted = new Set<M | undefined>()
      for (const { message, after } of unsent) {
        if (!before.has(message.id)) before.set(message.id, after)
        let index = findPlace(all, before.get(message.id))
        while (inserted.has(all[index])) index++
        all.splice(index, 0, message)
        inserted.add(message)
      }
      return all
    },
  }
}
