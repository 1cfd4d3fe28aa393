import { readText } from '@/core/json'
import { isSample } from '../world/makeWorld'
import type { Agent } from '../world/records'

/** What the authors of the sample agents say to those who come, each in their own way. */
const MOTTOS: Readonly<Record<string, string>> = {
  20001: '写下这些的时候是冬天，希望你来的时候已经暖了。',
  20002: '先画好了眼睛，才知道该让 TA 说什么话。',
  20003: '慢慢聊，TA 也慢慢亮。',
  20004: '江湖很大，先坐下喝口茶。',
  20005: '有些事 TA 不会主动说，你可以多问一句。',
  20006: '本设定已由猫审阅，基本通过。',
  20007: '放学以后写的，有错字请用红笔圈出来。',
  20008: '甜度七分，气泡很足，请尽快开聊。',
  20009: '外面风浪大，进来避一避。',
  20010: '第一次写角色，请多指教～',
  20011: '睡不着的人请进，这里不打烊。',
  20012: '更新日志：修复了忘记说晚安的问题。',
}

export const mottoOf = (agent: Agent): string =>
  readText(agent.form?.model_motto) || (isSample(agent) ? (MOTTOS[agent.authorId] ?? '') : '')
