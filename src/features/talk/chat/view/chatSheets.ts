import { loadOrTell } from '@/ui/feedback'
import type { ChatController } from '../chatState'

/** What opens over a chat. The first messages need none of it, so its code comes after them. */
const sheets = {
  settings: () => import('./drawer/ChatSettingsDrawer'),
  retelling: () => import('./RetellSheet'),
  billing: () => import('./BillingExplanation'),
}

const opened = new Set<unknown>()

/** `show` answers when its sheet has closed: until then a second tap opens no second one. */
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
  // offline: each is asked for again when it is opened
  for (const load of Object.values(sheets)) load().catch(console.debug)
}
