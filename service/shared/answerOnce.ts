/**
 * For requests that cost something. If a request is repeated with the same id, it gets the same answer and isn't
 * charged again, as in the real service. Refusals aren't kept, because the next try may succeed.
 *
 *   const once = answerOnce()
 *   post('/gift/send', …, ({ user, body }) => once(user, body.request_id, () => …))
 */
export function answerOnce() {
  const answers = new Map<string, unknown>()
  return <T>(user: { readonly id: string }, requestId: string | undefined, work: () => T): T => {
    if (!requestId) return work()
    const key = `${user.id} ${requestId}`
    if (answers.has(key)) return answers.get(key) as T
    const answer = work()
    answers.set(key, answer)
    if (answer instanceof Promise) answer.catch(() => answers.delete(key))
    return answer
  }
}
