import { applyDisplayRules, type DisplayRuleSet } from './ruleSet'

/** A request to the worker. */
export interface RuleJob {
  readonly rules: DisplayRuleSet
  readonly text: string
  readonly isUser: boolean
}

/** The worker reports the index of each rule before running it, so that a rule that never ends can be identified. */
export type RuleNews = { readonly at: number } | { readonly result: string }

self.onmessage = ({ data: { rules, text, isUser } }: MessageEvent<RuleJob>) => {
  const tell = (news: RuleNews) => self.postMessage(news)
  const noteRule = (_rule: unknown, _text: string, at: number) => {
    tell({ at })
    return true
  }
  tell({ result: applyDisplayRules(rules, text, isUser, noteRule) ?? text })
}
