import { applyDisplayRules, type DisplayRuleSet } from './ruleSet'

/** What is asked of the worker. */
export interface RuleJob {
  readonly rules: DisplayRuleSet
  readonly text: string
  readonly isUser: boolean
}

/** It tells which rule it is at, so that the one that never ends can be named. */
export type RuleNews = { readonly at: number } | { readonly result: string }

self.onmessage = ({ data: { rules, text, isUser } }: MessageEvent<RuleJob>) => {
  const tell = (news: RuleNews) => self.postMessage(news)
  const noteRule = (_rule: unknown, _text: string, at: number) => {
    tell({ at })
    return true
  }
  tell({ result: applyDisplayRules(rules, text, isUser, noteRule) ?? text })
}
