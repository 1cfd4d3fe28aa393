import { loadOrTell } from '@/ui/feedback'
import type { ChatController } from '../chatState'

/** Sheets that open over a chat. Their code is loaded later, because the first messages don't need it. */
const sheets = {
  settings: () => import('./drawer/ChatSettingsDrawer'),
  retelling: () => import('./RetellSheet'),
  billing: () => import('./BillingExplanation'),
}

const opened = new Set<unknown>()

/** `show` resolves when the sheet is closed. Until then, a second tap doesn't open another one. */
async function open<Code>(load: () => Promise<Code>, show: (code: Code) => Promise<unknown>) {
  if (opened.has(load)) return
  opened.add(load)
  try {
    const code = await loadOrTell(load)
    if (code) await show(code)
  } finally {
    opened.delete(load)
  }
}

export const openChatSettings = (chat: ChatController) => open(sheets.settings, (code) => code.openChatSettings(chat))

export const openRetellSheet = (chat: ChatController) => open(sheets.retelling, (code) => code.openRetellSheet(chat))

export const showBillingExplanation = (agentId: string) =>
  open(sheets.billing, (code) => code.showBillingExplanation(agentId))

export function fetchSheetsAhead() {
  // if this fails, the code is loaded again when the sheet is opened
  for (const load of Object.values(sheets)) load().catch(console.debug)
}
