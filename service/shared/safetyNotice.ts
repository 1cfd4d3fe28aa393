import { answerCrisis } from '../words/grave'
import type { Person } from '../world/records'

/** What the app shows above the conversation when somebody says that they can't go on. */
export function safetyNotice({ emergencyContact }: Person, said = '') {
  if (!answerCrisis(said)) return undefined
  if (!emergencyContact) return { type: 'crisis', show_emergency_contact: true }
  const { name, phone } = emergencyContact
  return { type: 'crisis', text: `现在就联系${name}（${phone}），或者拨打心理援助热线，那边整夜都有人听。` }
}
