import { readText } from '@/core/json'
import { isSample } from '../world/makeWorld'
import type { Agent } from '../world/records'

/** What the authors of the sample agents say to those who come. */
const MOTTOS = [
  '别急着问过去，先一起坐一会儿。',
  '你说过的每一件小事，这里都记得。',
  '第一句话不必想好，随便说说就行。',
  '写下这些的时候是冬天，希望你来的时候已经暖了。',
]

/** The editor of cards has another name for it than the form of agents. */
export const mottoOf = ({ id, form }: Agent): string =>
  readText(form?.model_motto ?? form?.motto) || (isSample({ id }) ? (MOTTOS[Number(id) % MOTTOS.length] ?? '') : '')
