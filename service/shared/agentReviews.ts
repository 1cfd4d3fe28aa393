import { readText } from '@/core/json'
import type { Agent } from '../world/records'
import { settingOf } from './settingOf'

/** Agents and stories must not ask users to continue outside the app. */
export const FORBIDDEN = /加微信|加QQ/i

/** Returns the part of an agent that contains such a text, with a quote. */
export function findForbidden(agent: Agent): { section: string; label: string; quote: string } {
  const parts: [section: string, label: string, text: string][] = [
    ['NAME', '姓名', agent.name],
    ['INTRO', '简介', agent.introduction],
    ['GREETING', '开场白', agent.greeting],
    ['SETTING', '设定', settingOf(agent)],
    ['PROFILE', '作者导语', readText(agent.form?.model_motto)],
  ]
  for (const [section, label, text] of parts) {
    const place = text.search(FORBIDDEN)
    if (place >= 0) return { section, label, quote: text.slice(Math.max(place - 16, 0), place + 20) }
  }
  return { section: 'PROFILE', label: '资料', quote: '' }
}

/** How long the check of a new text takes. */
const CHECK_TAKES = 5000
const checks = new WeakMap<Agent, NodeJS.Timeout>()

const note = (agent: Agent, type: 'reject' | 'appeal', content: string, at: number) => {
  agent.reviewNotes = [...(agent.reviewNotes ?? []), { type, content, at }]
}

/** Starts a new check after every change of an agent. Private agents need none. */
export function reviewAgent(agent: Agent, isPublic: boolean, now: number) {
  clearTimeout(checks.get(agent))
  const isForbidden = isPublic && FORBIDDEN.test(JSON.stringify(agent.form))
  agent.status = !isPublic ? 'PRIVATE' : isForbidden ? 'REJECTED' : 'REVIEWING'
  agent.safetyState = !isPublic ? 1 : isForbidden ? 2 : 0
  agent.checkedAt = isPublic ? now + (isForbidden ? 0 : CHECK_TAKES) : undefined
  if (isForbidden) {
    const { label, quote } = findForbidden(agent)
    note(agent, 'reject', `AI审核未通过：${label}里出现了联系方式${quote && `「${quote}」`}`, now)
  }
  if (agent.safetyState !== 0) return
  const pass = () => {
    agent.safetyState = 1
    if (agent.status === 'REVIEWING') agent.status = undefined
  }
  checks.set(agent, setTimeout(pass, CHECK_TAKES).unref())
}

/** Requests a review by a person, wherever in the app the author appeals. */
export function appealReview(agent: Agent, reason: string, now: number) {
  note(agent, 'appeal', reason, now)
  agent.status = 'REVIEWING'
  if (agent.safetyState === 2) agent.safetyState = 3
}

/** The reason for the latest rejection, or an empty text if the agent isn't rejected. */
export const rejectionOf = ({ status, reviewNotes = [] }: Agent): string =>
  status === 'REJECTED' ? (reviewNotes.findLast(({ type }) => type === 'reject')?.content ?? '') : ''
