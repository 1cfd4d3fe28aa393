/*
 * Takes in reports and keeps no record of them; only the agent route hands back a fresh id.
 */
import { refuse } from '../../http/answers'
import type { Service } from '../../server'

const REPORT = { reasonCode: 'text', description: 'text?' } as const

const KINDS =
  'standard-agent story post comment live-room micro-product user-avatar user-background user-nickname user-bio'.split(
    ' ',
  )

/** Accepts reports about all kinds of content. Nobody reads them. */
export default function addContentReports(service: Service) {
  service.post('/content-report/message/:id', { body: { ...REPORT, scene: 'text', agent_id: 'id' } }, () => null)
  service.post('/deziv/agent/report', { body: { ...REPORT, modelId: 'id' } }, () => ({
    reportId: service.state.nextId(),
  }))
  // Reports about messages need their own route above: 'message' isn't among KINDS, so here they
  // would be refused with a 404.
  service.post('/content-report/:kind/:id', { body: REPORT }, ({ params }) => {
    if (!KINDS.includes(params.kind ?? '')) throw refuse(404, '接口不存在', { status: 404 })
  })
}
