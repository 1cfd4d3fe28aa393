import { isRefusal } from '@/shared/outbox'
import { showSnack, tellFailure } from '@/ui/feedback'

/**
 * For a change of the account that has no result to show: without a clear "no" it may have been made, and `unclear`
 * says what the user can do to find out.
 */
export function tellChangeFailure(
  error: unknown,
  { refused, unclear }: { refused: string; unclear: string },
  show: (text: string) => void = showSnack,
) {
  if (isRefusal(error)) tellFailure(error, refused, show)
  else show(unclear)
}
