import { useEffect, useRef } from 'react'
import { stateHolder, useHolder } from '@/core/holders'
import { applyDisplayRules, type DisplayRuleSet, isQuick } from './ruleSet'
import { runAside } from './runAside'

const MOST_KEPT = 200

/** Results for the texts of one side, by text. The latest is at the end. */
type Memo = Map<string, string>

/** Results of each rule set. They are freed together with it. */
const memos = new WeakMap<DisplayRuleSet, { user: Memo; ai: Memo }>()

function memoOf(rules: DisplayRuleSet, isUser: boolean): Memo {
  const memo = memos.get(rules) ?? { user: new Map(), ai: new Map() }
  memos.set(rules, memo)
  return isUser ? memo.user : memo.ai
}

function keep(memo: Memo, text: string, shown: string) {
  memo.delete(text)
  memo.set(text, shown)
  for (const oldest of memo.keys()) if (memo.size > MOST_KEPT) memo.delete(oldest)
}

/** Increases when the worker has finished a text, so that messages are drawn again. */
const arrivals = stateHolder(0)

const hasWorker = typeof Worker !== 'undefined'

/**
 * Returns the text as it is to be shown. Results are kept, because messages are drawn often. Returns undefined if a
 * rule might take too long, so that the text must go to the worker.
 */
export function findDisplayText(rules: DisplayRuleSet, text: string, isUser: boolean): string | undefined {
  if (rules.length === 0 || !text) return text
  const memo = memoOf(rules, isUser)
  const known = memo.get(text)
  // Each rule works on the result of the previous ones, for which it may need much longer than for the original text.
  const shown = known ?? applyDisplayRules(rules, text, isUser, (rule, soFar) => !hasWorker || isQuick(rule, soFar))
  if (shown !== undefined) keep(memo, text, shown)
  return shown
}

/** For messages on the screen. While the worker is busy with a text, its previous version is shown. */
export function useDisplayText(rules: DisplayRuleSet, text: string, isUser: boolean): string {
  useHolder(arrivals)
  const shown = findDisplayText(rules, text, isUser)
  const isWaiting = shown === undefined
  const last = useRef(text)
  if (!isWaiting) last.current = shown
  useEffect(() => {
    if (!isWaiting) return
    void runAside(rules, text, isUser).then((result) => {
      keep(memoOf(rules, isUser), text, result)
      arrivals.set((count) => count + 1)
    })
  }, [isWaiting, rules, text, isUser])
  return last.current
}
