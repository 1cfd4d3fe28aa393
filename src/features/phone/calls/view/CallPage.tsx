/*
 * Creates the call that belongs to this page and picks its layout. The props are first turned into
 * a scene and perhaps an open line, then `usePageHolder` builds the call from them, and either
 * layout gets the same call and report action.
 */
import { usePageHolder } from '@/core/router'
import type { CallScene } from '../api'
import { createCall } from '../call'
import type { CallLine } from '../line/callLine'
import { reportCall } from '../reportCall'
import { showVoiceTimeDialog } from '../voiceTimeDialog'
import { ChatCallLayout } from './ChatCallLayout'
import { PhoneCallLayout } from './PhoneCallLayout'

interface CallPageProps {
  agentId: string
  agentName: string
  avatarUrl: string | undefined
  source: string
  fromPhone: boolean
  phoneNumber?: string
  prewarm?: object
}

export default function CallPage(props: CallPageProps) {
  const { agentId, agentName, avatarUrl = '', source, fromPhone, phoneNumber = '', prewarm } = props
  // `fromPhone` wins over `source`, and a source other than 'STANDARD' counts as 'QQ'.
  // `reportCall` also uses the scene to choose where a report goes.
  const scene: CallScene = fromPhone ? 'PHONE' : source === 'STANDARD' ? 'STANDARD' : 'QQ'
  // after a reload, the argument is no longer a usable connection
  const line = prewarm && 'ready' in prewarm && 'listen' in prewarm ? (prewarm as CallLine) : undefined
  const call = usePageHolder((page) => createCall(page, { agentId, agentName, scene, line, showVoiceTimeDialog }))
  const report = () => void reportCall(agentId, agentName, scene)
  const partner = { call, agentName, avatarUrl, onReport: report }
  return fromPhone ? <PhoneCallLayout {...partner} phoneNumber={phoneNumber} /> : <ChatCallLayout {...partner} />
}
