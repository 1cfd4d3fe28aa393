import { isRefusal } from '@/shared/outbox'
import { showSnack, tellFailure } from '@/ui/feedback'

/**
 * For a change of the account without a visible result. If the service hasn't clearly refused, the change may have
 * worked, and `unclear` says how the user can find out.
 */
export function tellChangeFailure(
  error: unknown,
  { refused, unclear }: { refused: string; unclear: string },
  show: (text: string) => void = showSnack,
) {
  if (isRefusal(error)) tellFailure(error, refused, show)
  else show(unclear)
}
