import type { Page } from 'playwright'
import type { Person } from './person'

const opened = new WeakMap<Page, string>()

/** The agent of the chat that is open. */
export const chatInFront = ({ page }: Person): string | undefined =>
  new URL(page.url()).pathname === '/chat' ? opened.get(page) : undefined

/** Opens a chat from the list of messages. */
export async function openChat(person: Person, agentId: string) {
  const { page, service, userId } = person
  // Empty chats aren't in the list. After some time the agent would write something by itself.
  const { messages } = service.state.chatOf(userId, agentId)
  const isEmpty = messages.length === 0
  if (isEmpty) messages.push({ id: service.state.nextId(), from: 'agent', text: '在吗？', createdAt: service.now() })
  if (isEmpty || new URL(page.url()).pathname !== '/home') await page.goto('/home')
  await page.getByRole('button', { name: '消息', exact: true }).click()
  await page.getByTestId(`chat_${agentId}`).click()
  opened.set(page, agentId)
  await page.getByTestId('chat-input').waitFor()
  person.note(`  in the chat with ${agentId}`)
}

/** What the person has said there, in all conversations. Agents may quote them. */
export function textsWith({ service, userId }: Person, agentIds: readonly string[]): string[] {
  const chats = agentIds.map((agentId) => service.state.chatOf(userId, agentId))
  return chats
    .flatMap(({ messages, archives }) => archives ?? [{ messages }])
    .flatMap(({ messages }) => messages.flatMap(({ from, text }) => (from === 'user' ? [text] : [])))
}

/** Waits until an open chat has asked for the outcome of unfinished messages. */
export async function settleChat({ page }: Person) {
  await page.waitForTimeout(1000)
  await page.locator('[role=log][aria-busy=false]').waitFor({ timeout: 60_000 })
}
