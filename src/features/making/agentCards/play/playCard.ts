/*
 * Models a card for a group scene or a round-based game as the editor holds it, and converts it to
 * and from the service's JSON. Numbers are kept as typed texts in the model; `playCardToJson`
 * turns them into numbers, and reading turns them back into texts. Reading starts from the
 * defaults of `newPlayCard`, lays the face fields over them and leaves the rest to
 * `applyCardContent`, which can also merge a draft into a card that is being edited. The functions
 * return new objects and leave their input unchanged.
 */
import { asJsonObject, isAbsent, type JsonObject, readInt, readObjectList, readRawText, readText } from '@/core/json'
import { newStoryCharacter, type StoryCustomCharacter } from '@/features/story/stories'
import { NARRATOR_ID } from '@/shared/stories'
import { type CardFace, cardFaceToJson, NEW_FACE, readCardFace } from '../editor/cardFace'

export type PlayCardKind = 'GROUP' | 'GAME'
export type EndingKind = 'GOOD' | 'NORMAL' | 'BAD' | 'HIDDEN'
export type EventRate = 'LOW' | 'MEDIUM' | 'HIGH'

/** One of the first lines that players see. */
export interface CardOpening {
  /** A character's id, or the narrator's. */
  readonly speakerId: string
  readonly text: string
}

/** A number that changes during the game. The values are texts, as the user has typed them. */
export interface CardStat {
  readonly name: string
  readonly initial: string
  readonly min: string
  readonly max: string
  readonly desc: string
  /** Reaching the lower bound ends the game. */
  readonly failAtMin: boolean
}

export interface CardEnding {
  readonly title: string
  /** Only the AI sees it. */
  readonly condition: string
  readonly kind: EndingKind
}

/** A scene with several characters, or a game. */
export interface PlayCard extends CardFace {
  readonly kind: PlayCardKind
  readonly scene: string
  readonly playerRole: string
  readonly rules: string
  readonly cast: readonly StoryCustomCharacter[]
  readonly openings: readonly CardOpening[]
  /** This field and the following ones are only used by games. */
  readonly stats: readonly CardStat[]
  readonly endings: readonly CardEnding[]
  /**
   * If false, `maxRounds` keeps its text in the card but is sent as null.
   */
  readonly limitRounds: boolean
  readonly maxRounds: string
  readonly roundUnit: string
  readonly eventRate: EventRate
}

/**
 * The empty text makes this a blank row to write in. `playCardToJson` drops openings that are
 * still blank after trimming.
 */
export const NEW_OPENING: CardOpening = { speakerId: NARRATOR_ID, text: '' }
export const NEW_STAT: CardStat = { name: '', initial: '50', min: '0', max: '100', desc: '', failAtMin: false }
export const NEW_ENDING: CardEnding = { title: '', condition: '', kind: 'NORMAL' }
/**
 * The ending that a new game starts with. `readGame` also falls back to it, so a game without
 * stored endings doesn't come back with an empty list.
 */
const GOOD_ENDING: CardEnding = { ...NEW_ENDING, kind: 'GOOD' }

/**
 * Only a game gets stats and an ending. A group card still carries the round settings, but they
 * aren't sent. The first stat starts at 80 within the inherited range of 0 to 100 and ends the
 * game at 0; the second starts at 100 and has its upper bound raised to 10000.
 */
export function newPlayCard(kind: PlayCardKind): PlayCard {
  const isGame = kind === 'GAME'
  return {
    ...NEW_FACE,
    kind,
    scene: '',
    playerRole: '',
    rules: '',
    cast: [],
    openings: [NEW_OPENING],
    stats: isGame
      ? [
          { ...NEW_STAT, name: '健康', initial: '80', failAtMin: true },
          { ...NEW_STAT, name: '金钱', initial: '100', max: '10000' },
        ]
      : [],
    endings: isGame ? [GOOD_ENDING] : [],
    limitRounds: true,
    maxRounds: '20',
    roundUnit: '回合',
    eventRate: 'MEDIUM',
  }
}

/**
 * The id goes out as `model_id`, the key under which openings name their speaker. Both must carry
 * the same id, or the lines lose their speaker.
 */
const characterToJson = (character: StoryCustomCharacter) => ({
  model_id: character.id,
  custom: true,
  name: character.name.trim(),
  avatar_url: character.avatarUrl.trim(),
  sex: character.sex,
  persona: character.persona.trim(),
  introduction: character.introduction.trim(),
  story_role: character.role.trim(),
  secret: character.secret,
})

/**
 * `Number` turns an empty text into 0 and a text like "12a" into NaN, which JSON writes as null,
 * so the texts must be checked beforehand. The round limit is sent inverted: `limitRounds` true
 * with "20" gives `unlimited_rounds` false and `max_rounds` 20, while `limitRounds` false gives
 * true and null.
 */
const gameToJson = (card: PlayCard) => ({
  stats: card.stats.map(({ name, initial, min, max, desc, failAtMin }) => ({
    name: name.trim(),
    initial: Number(initial),
    min: Number(min),
    max: Number(max),
    desc: desc.trim(),
    fail_at_min: failAtMin,
  })),
  unlimited_rounds: !card.limitRounds,
  max_rounds: card.limitRounds ? Number(card.maxRounds) : null,
  round_unit: card.roundUnit.trim(),
  endings: card.endings.map(({ title, condition, kind }) => ({
    title: title.trim(),
    condition: condition.trim(),
    kind,
  })),
  event_rate: card.eventRate,
})

/** The card must have passed `checkPlayCard`, so that all numbers are valid. */
export const playCardToJson = (card: PlayCard, agentId: string) => ({
  ...cardFaceToJson(card, agentId),
  card_type: card.kind,
  scene: card.scene.trim(),
  player_role: card.playerRole.trim(),
  rules: card.rules.trim(),
  cast: card.cast.map(characterToJson),
  openings: card.openings
    .map(({ speakerId, text }) => ({ model_id: speakerId, content: text.trim() }))
    .filter(({ content }) => content !== ''),
  ...(card.kind === 'GAME' && { game: gameToJson(card) }),
})

/**
 * Reverses `characterToJson`. A character stored without an id gets a new one, because
 * `removeCharacter` and the openings tell characters apart by id.
 */
const readCharacter = (item: JsonObject): StoryCustomCharacter => ({
  id: readText(item.model_id) || newStoryCharacter().id,
  name: readRawText(item.name),
  avatarUrl: readRawText(item.avatar_url),
  sex: readText(item.sex),
  persona: readRawText(item.persona),
  introduction: readRawText(item.introduction),
  role: readRawText(item.story_role),
  secret: readRawText(item.secret),
})

/**
 * Compares in upper case, so "good" is read as "GOOD". The known words must therefore be in upper
 * case themselves. Anything else gives the fallback.
 */
const oneOf = <T extends string>(value: unknown, known: readonly T[], fallback: T): T =>
  known.find((one) => one === readText(value).toUpperCase()) ?? fallback

function readGame(game: JsonObject): Partial<PlayCard> {
  // The fallbacks 50, 0 and 100 repeat the texts in `NEW_STAT`, so change them together.
  const stats = readObjectList(
    game.stats,
    (stat): CardStat => ({
      name: readRawText(stat.name),
      initial: String(readInt(stat.initial, 50)),
      min: String(readInt(stat.min, 0)),
      max: String(readInt(stat.max, 100)),
      desc: readRawText(stat.desc),
      failAtMin: stat.fail_at_min === true,
    }),
  )
  const endings = readObjectList(
    game.endings,
    (ending): CardEnding => ({
      title: readRawText(ending.title),
      condition: readRawText(ending.condition),
      kind: oneOf(ending.kind, ['GOOD', 'NORMAL', 'BAD', 'HIDDEN'], 'NORMAL'),
    }),
  )
  // Rounds count as limited only if the flag doesn't deny it and a maximum is present:
  // `max_rounds` null means unlimited even without the flag. The fallbacks for the round settings
  // match those of `newPlayCard`.
  return {
    stats,
    endings: endings.length > 0 ? endings : [GOOD_ENDING],
    limitRounds: game.unlimited_rounds !== true && !isAbsent(game.max_rounds),
    maxRounds: String(readInt(game.max_rounds, 20)),
    roundUnit: readText(game.round_unit, '回合'),
    eventRate: oneOf(game.event_rate, ['LOW', 'MEDIUM', 'HIGH'], 'MEDIUM'),
  }
}

/**
 * Fills a card with the content of a stored card or a draft. The name and the introduction are only replaced if they
 * are empty.
 */
export function applyCardContent(card: PlayCard, data: JsonObject): PlayCard {
  // Without a game object, or on a group card, the stats, endings and round settings of `card`
  // stay as they are.
  const game = asJsonObject(data.game)
  const openings = readObjectList(data.openings, (opening) => ({
    speakerId: readText(opening.model_id, NARRATOR_ID),
    text: readRawText(opening.content),
  }))
  // The scene, the player's role, the cast and the openings are replaced even if the data lacks
  // them. Only the rules are kept when their key is missing; a key with an empty text clears them.
  return {
    ...card,
    name: card.name.trim() ? card.name : readRawText(data.name),
    introduction: card.introduction.trim() ? card.introduction : readRawText(data.introduction),
    scene: readRawText(data.scene),
    playerRole: readRawText(data.player_role),
    rules: 'rules' in data ? readRawText(data.rules) : card.rules,
    cast: readObjectList(data.cast, readCharacter),
    openings: openings.length > 0 ? openings : [NEW_OPENING],
    ...(card.kind === 'GAME' && game && readGame(game)),
  }
}

/**
 * The face is read before the content, so a stored name or introduction is already in place and
 * `applyCardContent` keeps it. The kind comes from the caller; `card_type` in the data isn't
 * looked at.
 */
export const readPlayCard = (data: JsonObject, kind: PlayCardKind): PlayCard =>
  applyCardContent({ ...newPlayCard(kind), ...readCardFace(data) }, data)

/** Removes a character. The narrator takes over its opening lines. */
export const removeCharacter = (card: PlayCard, id: string): PlayCard => ({
  ...card,
  cast: card.cast.filter((character) => character.id !== id),
  openings: card.openings.map((opening) =>
    opening.speakerId === id ? { ...opening, speakerId: NARRATOR_ID } : opening,
  ),
})
