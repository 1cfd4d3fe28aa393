import { readText } from '@/core/json'
import type { Agent } from '../world/records'

/** The author's message to visitors of an agent. The editor for cards has another name for it. */
export const mottoOf = ({ form, motto }: Agent): string => readText(form?.model_motto ?? form?.motto ?? motto)
