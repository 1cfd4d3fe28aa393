import { readText } from '@/core/json'
import type { Agent } from '../world/records'

/** What its author says to those who come to an agent. */
export const mottoOf = ({ form, motto }: Agent): string => readText(form?.model_motto ?? motto)
