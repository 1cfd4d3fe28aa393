import { newRequestId } from '@/core/api'
import { UnclearAnswerError } from '@/shared/outbox'
import { showToast } from '@/ui/feedback'
import { mergeStoryState } from '../records/storyState'
import type { PlayStore } from './playStore'
import { type StoryStreamEvent, StoryStreamFailure } from './storyStream'

/** Drawing every piece of text would slow down the phone. This interval still looks smooth. */
const FLUSH_MS = 40

export interface SceneReader {
  /** The user's line with this request id gets the id of the turn. */
  readonly requestId?: string
  /** Whether the page still wants to show the scene. */
  isListening(): boolean
  heard(): void
}

/** Shows a scene while reading it to its end. Throws if it has failed, or if the stream stops before its end. */
export async function consumeStoryStream(
  store: PlayStore,
  events: AsyncIterable<StoryStreamEvent>,
  { requestId, isListening, heard }: SceneReader,
): Promise<void> {
  let hasBegun = false
  let isDone = false
  let newest: StoryStreamEvent | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  const show = (event: StoryStreamEvent) => {
    if (isListening()) store.setMessages((messages) => store.assembler.apply(messages, event, requestId))
  }
  // Each piece contains the whole text so far, so only the newest one is needed.
  const flush = () => {
    clearTimeout(timer)
    timer = undefined
    if (newest) show(newest)
    newest = undefined
  }
  try {
    for await (const event of events) {
      heard()
      if (event.type === 'delta') {
        newest = event
        timer ??= setTimeout(flush, FLUSH_MS)
        continue
      }
      flush()
      show(event)
      if (isListening()) tell(store, event)
      if (event.type === 'error') throw new StoryStreamFailure(event, event.message ?? '故事推进失败', hasBegun)
      hasBegun = true
      if (event.type !== 'done') continue
      if (event.status === 'FAILED')
        throw new StoryStreamFailure(event, event.message || '这一幕没有生成出来，能量已退还', hasBegun)
      isDone = true
    }
  } catch (error) {
    // The scene is complete, so a connection that breaks after it doesn't matter.
    if (!isDone) throw error
  } finally {
    clearTimeout(timer)
  }
  if (!isDone) throw new UnclearAnswerError('故事推进失败')
}

/** Shows the state or message of an event. */
function tell(store: PlayStore, event: StoryStreamEvent) {
  const { type, message = '', status } = event
  if (type === 'state') applyState(store, event)
  else if (type === 'speaker_error' || type === 'turn_start' || (type === 'done' && status === 'PARTIAL'))
    showToast(message)
}

function applyState({ state }: PlayStore, { state: incoming, turnId }: StoryStreamEvent) {
  if (!incoming) return
  state.patch({ progress: mergeStoryState(state.get().progress, incoming), stateToken: turnId ?? newRequestId() })
  const { ending, chapterAdvanced, chapterTotal = 0, chapterNumber = 1, chapter } = incoming
  // endings have their own dialog
  if (!ending && chapterAdvanced && chapterTotal > 0)
    showToast(`进入第 ${chapterNumber} 章${chapter ? `：${chapter}` : ''}`)
}
