/*
 * Converts a batch of texts outside the page's thread and returns it with its id, so the sender
 * recognizes it.
 */
import { htmlToExportText } from './htmlToExportText'

interface WorkerPlace {
  onmessage: (event: MessageEvent<{ id: number; texts: readonly string[] }>) => void
  postMessage(answer: { id: number; texts: string[] }): void
}

const place = globalThis as unknown as WorkerPlace

place.onmessage = ({ data: { id, texts } }) => place.postMessage({ id, texts: texts.map(htmlToExportText) })
