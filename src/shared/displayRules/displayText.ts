import { useEffect, useRef } from 'react'
import { stateHolder, useHolder } from '@/core/holders'
import { applyDisplayRules, type DisplayRuleSet, isQuick } from './ruleSet'
import { runAside } from './runAside'

const MOST_KEPT = 200

/** Texts of one side as they were worked out last. */
type Memo = Map<string, string>

/** Goes with its set. */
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

/** Counts the texts that came from beside the page. */
const arrivals = stateHolder(0)

const hasWorker = typeof Worker !== 'undefined'

/**
 * The text as it is to be shown. Messages are drawn again and again, so each is worked out once. Nothing while a rule
 * that could take for ever is at it.
 */
export function findDisplayText(rules: DisplayRuleSet, text: string, isUser: boolean): string | undefined {
  if (rules.length === 0 || !text) return text
  const memo = memoOf(rules, isUser)
  const known = memo.get(text)
  // Each rule runs on what others have made of the text, and what was quick before may take minutes on that.
  const shown = known ?? applyDisplayRules(rules, text, isUser, (rule, soFar) => !hasWorker || isQuick(rule, soFar))
  if (shown !== undefined) keep(memo, text, shown)
  return shown
}

/** For a message on the screen: a text that is still being worked out stands as it was shown before, or as written. */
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
