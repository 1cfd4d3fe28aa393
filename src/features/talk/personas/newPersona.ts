import { asJsonObject, parseJson, readInt, readTextList, textOf } from '@/core/json'
import { createRepeatable, type OpenRequest } from '@/shared/outbox'
import { createPersona } from './api'
import { holdsDraft, type Persona, type PersonaDraft, readPersonaDraft } from './persona'

/** A new persona without a clear answer yet. `knownIds` are those of the personas that existed before it. */
export interface SentPersona extends OpenRequest {
  readonly knownIds: readonly string[]
}

export function readSentPersona(value: unknown): SentPersona | undefined {
  const sent = asJsonObject(value)
  if (!sent) return undefined
  return { key: textOf(sent.key), id: textOf(sent.id), at: readInt(sent.at), knownIds: readTextList(sent.knownIds) }
}

const draftIn = ({ key }: Pick<SentPersona, 'key'>) => readPersonaDraft(asJsonObject(parseJson(key)) ?? {})

export const findMade = (
  personas: readonly Persona[],
  sent: Pick<SentPersona, 'key' | 'knownIds'>,
): Persona | undefined => personas.find((one) => !sent.knownIds.includes(one.id) && holdsDraft(one, draftIn(sent)))

/**
 * Creates each new persona only once. The service doesn't return the id of the request, so the list is searched for a
 * new persona with the same content.
 */
export function createNewPersona(fetchList: () => Promise<readonly Persona[]>) {
  const making = createRepeatable<Persona>()
  let knownIds: readonly string[] = []
  const lookFor = (key: string) => async () => findMade(await fetchList(), { key, knownIds })

  return {
    /** Store this together with the draft that the user continues to edit. */
    findSent(): SentPersona | undefined {
      const open = making.findOpen()
      return open && { ...open, knownIds }
    },
    /** Call this after a restart with the stored result of `findSent`. */
    resume(sent: SentPersona) {
      knownIds = sent.knownIds
      making.resume(sent, () => createPersona(draftIn(sent)), lookFor(sent.key))
    },
    forget: making.forget,
    /**
     * Returns the last new persona if it was created after all, so that it can be changed instead of creating a second
     * one. Throws while this isn't clear.
     */
    settle: (draft: PersonaDraft): Promise<Persona | undefined> => making.settle(JSON.stringify(draft)),
    make(draft: PersonaDraft, known: readonly Persona[]): Promise<Persona> {
      if (!making.findOpen()) knownIds = known.map(({ id }) => id)
      const key = JSON.stringify(draft)
      return making.run(key, () => createPersona(draft), lookFor(key))
    },
  }
}
