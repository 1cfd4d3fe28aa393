/*
 * Turns the text of a socket message into one call on a `LiveEvents` object, which the room
 * supplies. The text is parsed to a JSON object, and its `type` picks an entry from one of two
 * tables. One table reads nested records, the other reads fields of the event itself. No state is
 * kept between messages, so order and duplicates are left to the receiver.
 */
import { asJsonObject, type JsonObject, parseJson, readInt, readText } from '@/core/json'
import { type BagDraw, type LuckyBag, readBagDraw, readLuckyBag } from '../records/luckyBag'
import {
  type LiveGift,
  type LiveMessage,
  type LiveReply,
  readLiveGift,
  readLiveMessage,
  readLiveReply,
} from '../records/messages'
import { readViewer, type Viewer } from '../records/viewer'

export interface LiveEvents {
  /**
   * A whole count, not a difference: the room replaces its number with it.
   */
  online(count: number): void
  comment(message: LiveMessage): void
  reply(reply: LiveReply): void
  rest(): void
  gift(gift: LiveGift): void
  likes(total: number): void
  join(viewer: Viewer): void
  bagOpen(bag: LuckyBag): void
  bagJoined(bagId: string, count: number): void
  bagDrawn(draw: BagDraw): void
}

/** Events with a record, and the record's key. Without the record they are ignored. */
const RECORDS: Record<string, [key: string, tell: (events: LiveEvents, record: JsonObject) => void]> = {
  live_barrage: ['barrage', (events, record) => events.comment(readLiveMessage(record))],
  live_ai_reply: ['reply', (events, record) => events.reply(readLiveReply(record))],
  live_gift: ['gift', (events, record) => events.gift(readLiveGift(record))],
  live_lucky_bag_open: [
    'bag',
    (events, record) => {
      const bag = readLuckyBag(record)
      // A bag that can't be read is dropped here, so `bagOpen` needn't handle undefined.
      if (bag) events.bagOpen(bag)
    },
  ],
  live_lucky_bag_joined: ['bag', (events, bag) => events.bagJoined(readText(bag.bag_id), readInt(bag.count))],
  live_lucky_bag_drawn: ['bag', (events, record) => events.bagDrawn(readBagDraw(record))],
}

/**
 * Events whose values lie directly on the event. For example, type `live_like` with `total` 12
 * ends in `events.likes(12)`.
 */
const FIGURES: Record<string, (events: LiveEvents, event: JsonObject) => void> = {
  live_online: (events, event) => events.online(readInt(event.online_count)),
  live_streamer_rest: (events) => events.rest(),
  live_like: (events, event) => events.likes(readInt(event.total)),
  live_join: (events, event) => events.join(readViewer(event, 'list')),
}

/** Handles a message of the room's socket. Unknown events are ignored. */
export function handleLiveEvent(text: string, events: LiveEvents) {
  let event: JsonObject | undefined
  try {
    // Only the parsing is inside the `try`, so errors thrown by a receiver aren't swallowed.
    event = asJsonObject(parseJson(text))
  } catch {
    return
  }
  const type = readText(event?.type)
  if (!event) return
  // `hasOwn` keeps a type such as `constructor` from finding an inherited member of the table.
  if (Object.hasOwn(FIGURES, type)) return FIGURES[type]?.(events, event)
  // For an unknown type the empty array leaves both undefined, and nothing is called.
  const [key, tell] = (Object.hasOwn(RECORDS, type) && RECORDS[type]) || []
  const record = key && asJsonObject(event[key])
  if (record) tell?.(events, record)
}
