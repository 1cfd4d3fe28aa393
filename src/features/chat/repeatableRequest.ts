import { newRequestId } from '@/core/api'

/** Keeps the id of a request that costs something until it was answered: a repeat is then never paid twice. */
export function repeatableRequest() {
  let open: { key: string; id: string } | undefined
  return {
    /** The same id for the same key, as long as nothing has settled it. */
    idFor(key: string): string {
      if (open?.key !== key) open = { key, id: newRequestId() }
      return open.id
    },
    settle() {
      open = undefined
    },
  }
}
