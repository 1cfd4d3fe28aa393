interface Line {
  readonly id: string
}

interface Unsent<M> {
  readonly message: M
  /** The newest message when it was said, as far as that outlives the page. */
  readonly after: string
}

/**
 * Where messages stand that are on their way or have failed: where they were said, and the talk goes on below them.
 * People may write on before the first answer is there.
 */
export function createUnsentPlaces<M extends Line>() {
  /** By message, the one that it stands behind; empty where it was the first. */
  const before = new Map<string, string>()

  const giveWay = (id: string, other: string) => {
    for (const [follower, leader] of before) if (leader === id) before.set(follower, other)
  }

  /** Behind what is gone, it stands where that one stood. */
  function findPlace(all: readonly M[], leader: string | undefined): number {
    if (leader === undefined) return all.length
    if (leader === '') return 0
    const index = all.findIndex(({ id }) => id === leader)
    return index < 0 ? findPlace(all, before.get(leader)) : index + 1
  }

  return {
    /** It is said now, perhaps once more, behind that one. */
    say(id: string, leader: string) {
      giveWay(id, before.get(id) ?? '')
      before.set(id, leader)
    },

    /** The service has it, under a name of its own. */
    settle(id: string, name: string) {
      giveWay(id, name)
      before.delete(id)
    },

    /** `unsent` in the order in which it was first said. */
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
