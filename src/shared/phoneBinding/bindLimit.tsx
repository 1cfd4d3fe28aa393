import { ApiException, hasCode } from '@/core/api'
import { phoneBindingStatus } from '@/core/phoneBinding'
import { TextButton } from '@/ui/buttons'
import { AppDialog, showAppDialog } from '@/ui/sheets'
import styles from './bindLimit.module.css'

export const maxAccountsPerPhone = () => phoneBindingStatus.get()?.maxAccountsPerPhone ?? 3

/** Whether the message says that the number has reached its limit of accounts. */
export function isBindLimitMessage(message: string): boolean {
  return /(\d|[一二三四五六七八九十])个账号|绑满|上限/.test(message.replace(/\s/g, ''))
}

export const isBindLimitError = (error: unknown): boolean =>
  hasCode(error, 409) && error instanceof ApiException && isBindLimitMessage(error.message)

/** Tells the user why the number can't be bound. Returns true if they want to try another one. */
export async function showBindLimitDialog(message: string): Promise<boolean> {
  const answer = await showAppDialog<boolean>(({ close }) => (
    <AppDialog
      icon="warning_amber"
      iconColor="var(--gold)"
      title="这个手机号已达绑定上限"
      actions={
        <>
          <TextButton
            label="知道了"
            color="var(--text-secondary)"
            onTap={() => close(false)}
            testId="phone-bind-limit-ok"
          />
          <TextButton label="换个号码" onTap={() => close(true)} testId="phone-bind-limit-change" />
        </>
      }
    >
      {message}
      <p className={styles.note}>一个手机号最多可以绑定 {maxAccountsPerPhone()} 个账号。</p>
    </AppDialog>
  ))
  return answer ?? false
}
