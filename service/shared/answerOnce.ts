/**
 * For requests that cost something: the same request id gets the same answer again and pays once, as the real service
 * does. A refusal isn't remembered, for the next try may go well, and nothing is known of a request without an id.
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
