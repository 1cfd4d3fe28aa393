import type { Service } from '../server'

const REPORT = { reasonCode: 'text', description: 'text?' } as const

/** Takes reports about single messages and whole agents. */
export default function addContentReports(service: Service) {
  service.post('/content-report/message/:id', { body: { ...REPORT, scene: 'text', agent_id: 'id' } }, () => null)
  service.post('/content-report/standard-agent/:id', { body: REPORT }, () => null)
}
