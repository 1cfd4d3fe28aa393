/*
 * Tells which of the requested agents must not appear in screenshots, by a fixed list or the
 * agent's own form.
 */
import type { Service } from '../../server'

/** Agents whose authors don't allow screenshots. */
const PROTECTED = new Set(['10002'])

export default function addScreenProtection(service: Service) {
  // Ids become text first, because both lookups use text. Unknown ids are simply left out.
  service.post('/agent-protection/screenshot/query', { body: { agentType: 'text', agentIds: 'list' } }, ({ body }) => ({
    protectedIds: body.agentIds
      .map(String)
      .filter((id) => PROTECTED.has(id) || service.state.agents.get(id)?.form?.screenshot_protected === true),
  }))
}
