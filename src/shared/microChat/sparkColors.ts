import type { ChatSpark } from './records/spark'

type ColorPair = readonly [main: string, second: string]

const FIRST: ColorPair = ['#ffb13b', '#ff625f']
const FLAMES: readonly ColorPair[] = [FIRST, ['#ff5b8f', '#d946ef'], ['#22d3ee', '#4f7cff'], ['#f8fcff', '#72c8ff']]
const ASHES: ColorPair = ['#9aa3ae', '#68717d']

/** The colors of the flame, from top to bottom. They depend on the level. */
export const sparkColors = ({ active, level }: Pick<ChatSpark, 'active' | 'level'>): ColorPair =>
  active ? (FLAMES[level - 1] ?? FIRST) : ASHES
