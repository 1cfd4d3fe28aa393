/*
 * Draws the content of the prompt for a phone number: a title and a message from the caller, a
 * note about the limit per number, and two buttons. It neither closes itself nor opens a page;
 * both buttons only report through `onAnswer`, with false for later and true for binding now.
 */
import { useHolder } from '@/core/holders'
import { phoneBindingStatus } from '@/core/phoneBinding'
import { PrimaryButton, SecondaryButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import type { BindingPromptTexts } from './bindingPrompt'
import styles from './PhoneBindingDialog.module.css'

export function PhoneBindingDialog({
  title,
  message,
  onAnswer,
}: BindingPromptTexts & { onAnswer: (wantsToBind: boolean) => void }) {
  // Until a status is loaded, the note says 3, the same fallback as in `maxAccountsPerPhone`, so
  // both dialogs name the same limit.
  const accounts = useHolder(phoneBindingStatus, (status) => status?.maxAccountsPerPhone ?? 3)
  return (
    <section className={styles.dialog} data-testid="phone-bind-prompt">
      <span className={styles.emblem}>
        <Icon name="phone_iphone" size={26} />
      </span>
      <h2 className={styles.title}>{title}</h2>
      <p className={styles.message}>{message}</p>
      <p className={styles.note}>收一条短信验证码就能绑好，一个手机号最多可以绑定 {accounts} 个账号</p>
      <div className={styles.actions}>
        <SecondaryButton label="先逛逛" height={44} onTap={() => onAnswer(false)} testId="phone-bind-prompt-later" />
        <PrimaryButton label="去绑定" height={44} onTap={() => onAnswer(true)} testId="phone-bind-prompt-go" />
      </div>
    </section>
  )
}
