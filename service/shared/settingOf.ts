import { readText } from '@/core/json'
import type { Agent } from '../world/records'

/** The agent's description for the language model. */
export const settingOf = ({ name, introduction, form }: Agent): string =>
  readText(form?.promote) || `你是${name}。${introduction}`
