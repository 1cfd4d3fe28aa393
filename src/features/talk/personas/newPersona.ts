import { asJsonObject, parseJson, readInt, readTextList, textOf } from '@/core/json'
import { createRepeatable, type OpenRequest } from '@/shared/outbox'
import { createPersona } from './api'
import { holdsDraft, type Persona, type PersonaDraft, readPersonaDraft } from './persona'

/** A new persona that went out and has no clear answer yet, with what tells it from those that were there before. */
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

/** Makes a persona once: the service tells no request ids, so the list has to say whether one has arrived. */
export function createNewPersona(fetchList: () => Promise<readonly Persona[]>) {
  const making = createRepeatable<Persona>()
  let knownIds: readonly string[] = []
  const lookFor = (key: string) => async () => findMade(await fetchList(), { key, knownIds })

  return {
    /** To be kept beside what is written on. */
    findSent(): SentPersona | undefined {
      const open = making.findOpen()
      return open && { ...open, knownIds }
    },
    /** After a restart. */
    resume(sent: SentPersona) {
      knownIds = sent.knownIds
      making.resume(sent, () => createPersona(draftIn(sent)), lookFor(sent.key))
    },
    forget: making.forget,
    /** What came of the one that went out last: it is changed instead of made a second time. Fails while nobody knows. */
    settle: (draft: PersonaDraft): Promise<Persona | undefined> => making.settle(JSON.stringify(draft)),
    make(draft: PersonaDraft, known: readonly Persona[]): Promise<Persona> {
      if (!making.findOpen()) knownIds = known.map(({ id }) => id)
      const key = JSON.stringify(draft)
      return making.run(key, () => createPersona(draft), lookFor(key))
    },
  }
}
