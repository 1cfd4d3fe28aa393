import { readText } from '@/core/json'
import type { Agent } from '../world/records'

/** Who the agent is, as its author told the model. */
export const settingOf = ({ name, introduction, form }: Agent): string =>
  readText(form?.promote) || `你是${name}。${introduction}`
