/*
 * Shows the two dialogs that can interrupt signing in: the choice for a phone number without an
 * account, and the notice of a ban. The text and the buttons of the choice follow the same login
 * options, so it never advises a way that has no button. Its promise gives the chosen key to the
 * caller.
 */
import type { LoginOptions } from '@/core/accounts'
import { TextButton } from '@/ui/buttons'
import { AppDialog, askInDialog, showAppDialog } from '@/ui/sheets'
import styles from './dialogs.module.css'
import type { RegistrationChoice } from './signIn'

function describeRegistration({ qq, wechat }: LoginOptions): string {
  if (!qq && !wechat)
    return '直接创建的话会是一个全新的空账号。如果你以前有账号，请改用账号密码登录，再绑定这个手机号。'
  // The spaces belong to the names because only Latin letters need them next to Chinese text. With
  // QQ alone the sentence starts '以前用 QQ 登录过的', and with WeChat alone '以前用微信登录过的'.
  const names = qq && wechat ? ' QQ 或微信' : qq ? ' QQ ' : '微信'
  const them = qq && wechat ? '它们' : '它'
  return `以前用${names}登录过的，请先用${them}登录，再绑定这个手机号，原来的充值、智能体和聊天记录都在。\n\n直接创建的话会是一个全新的空账号。`
}

const TintedActionButton = (props: { label: string; onTap: () => void; testId: string }) => (
  <button type="button" className={styles.tinted} data-testid={props.testId} onClick={props.onTap}>
    {props.label}
  </button>
)

/** For a phone number without an account. The user may already have an account with another way to sign in. */
export const showRegistrationChoice = (options: LoginOptions): Promise<RegistrationChoice | undefined> =>
  showAppDialog<RegistrationChoice>(({ close }) => (
    <AppDialog
      title="这个手机号还没有账号"
      message={describeRegistration(options)}
      testId="new-number-dialog"
      actions={
        <div className={styles.choices}>
          {options.qq && (
            <TintedActionButton label="用 QQ 登录老账号" testId="new-number-qq" onTap={() => close('qq')} />
          )}
          {options.wechat && (
            <TintedActionButton label="用微信登录老账号" testId="new-number-wechat" onTap={() => close('wechat')} />
          )}
          <TextButton
            label="我是新用户，创建账号"
            color="var(--text-secondary)"
            testId="new-number-create"
            onTap={() => close('createAccount')}
          />
        </div>
      }
    />
  ))

/**
 * Shared by all callers, because the page can report a ban both when it opens and after an attempt
 * to sign in.
 */
let isTelling = false

/**
 * A call while the notice is open returns at once, and its message is not shown.
 */
export async function showBanNotice(message: string) {
  if (isTelling) return
  isTelling = true
  try {
    await askInDialog({
      title: '账号已被封禁',
      message: `${message}\n\n封禁期间不能登录。如有疑问，请联系客服申诉。`,
      testId: 'ban-notice',
      actions: [{ label: '知道了', value: true }],
    })
  } finally {
    // Also runs if the dialog fails. Otherwise the flag would stay set and suppress later notices.
    isTelling = false
  }
}
