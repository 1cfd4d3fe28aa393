import { readText } from '@/core/json'
import type { Agent } from '../world/records'

/** What its author says to those who come to an agent. The editor of cards has another name for it. */
export const mottoOf = ({ form, motto }: Agent): string => readText(form?.model_motto ?? form?.motto ?? motto)
