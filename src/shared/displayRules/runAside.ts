import { type DisplayRuleSet, FAR_TOO_SLOW_MS } from './ruleSet'
import type { RuleJob, RuleNews } from './ruleWorker'

/** How long the worker may take to start. */
const STARTING_MS = 5000

let worker: Worker | undefined
let line: Promise<unknown> = Promise.resolve()

const openWorker = () => new Worker(new URL('./ruleWorker.ts', import.meta.url), { type: 'module' })

/**
 * Runs rules in a worker, one text at a time. If a rule takes too long, the worker is stopped, the rule is switched
 * off, and the others run again without it.
 */
export function runAside(rules: DisplayRuleSet, text: string, isUser: boolean): Promise<string> {
  const run = line.then(() => runOnce({ rules, text, isUser }))
  line = run
  return run
}

async function runOnce(job: RuleJob): Promise<string> {
  const result = await new Promise<string | undefined>((done) => {
    worker ??= openWorker()
    let at = -1
    let timer = setTimeout(giveUp, STARTING_MS)
    function giveUp() {
      worker?.terminate()
      worker = undefined
      const rule = job.rules[at]
      if (rule) {
        rule.disabled = true
        console.debug(`显示正则单次严重超时，已禁用：${rule.name}`)
      }
      done(rule ? undefined : job.text)
    }
    worker.onerror = giveUp
    worker.onmessage = ({ data }: MessageEvent<RuleNews>) => {
      clearTimeout(timer)
      if ('result' in data) return done(data.result)
      at = data.at
      timer = setTimeout(giveUp, FAR_TOO_SLOW_MS)
    }
    worker.postMessage(job)
  })
  return result ?? runOnce(job)
}
