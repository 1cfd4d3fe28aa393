/*
 * Draws the form rows for three settings of an agent: forced token billing, screenshot protection
 * and HTML in the introduction. The rows hold no state of their own. They show the values from
 * their props and report a wanted change through onChange, so a row moves only when its owner
 * passes the new value back. Token billing alone puts a dialog between the tap and the report,
 * which is why its change handler is asynchronous.
 */
import { FormNotice } from '@/ui/form/FormNotice'
import { FormSwitchRow } from '@/ui/form/FormSwitchRow'
import { askInDialog, confirmInDialog } from '@/ui/sheets'
import { LIMITS } from '../formChecks'
import styles from './TokenBillingNotice.module.css'

/**
 * The limits are written out here, while the refusal below reads LIMITS.setting, so a changed
 * limit must also be changed in this text.
 */
const CONFIRMATION = `开启后：
· 设定最多可以写 5 万字；
· 用户和这个智能体聊天只能按 token 计费（按实际用量扣能量，设定越长越贵，不享受畅聊卡和限免）；
· 智能体详情页和聊天页会提示用户你开启了按 token 计费。

之后想关闭，需要先把设定删减到 5000 字以内。`

/** Returns whether the switch may be changed. Asks the user before switching it on. */
async function mayForceTokens(wanted: boolean, length: number): Promise<boolean> {
  // Switching on needs no look at the length, because it only raises the limit.
  if (wanted)
    return await confirmInDialog({
      title: '开启强制按 token 计费？',
      message: CONFIRMATION,
      yes: '开启',
      yesTestId: 'force-token-confirm',
    })
  const most = LIMITS.setting
  // The limit itself still fits: if it is 5000, a setting of 5000 passes and one of 5001 gets the
  // dialog.
  if (length <= most) return true
  await askInDialog({
    title: '设定太长，暂时不能关闭',
    message: `现在的设定有 ${length} 字，关闭按 token 计费后最多 ${most} 字。请先把设定删减到 ${most} 字以内，再关闭。`,
    actions: [{ label: '知道了', value: true }],
  })
  // The dialog only informs, so its answer is ignored and the switch stays on.
  return false
}

interface ForceTokenBillingSwitchProps {
  enabled: boolean
  /** Returns the current length of the setting. */
  settingLength: () => number
  /**
   * Called only after the dialog was agreed to or wasn't needed, so the owner can store the value
   * without asking again.
   */
  onChange: (enabled: boolean) => void
}

/** All chats with the agent are billed by tokens. In return, its setting may be longer. */
export function ForceTokenBillingSwitch({ enabled, settingLength, onChange }: ForceTokenBillingSwitchProps) {
  const change = async (wanted: boolean) => {
    // The length is read at the moment of the tap, so it's current even if this row wasn't drawn
    // again while the author typed.
    if (await mayForceTokens(wanted, settingLength())) onChange(wanted)
  }
  return (
    <FormSwitchRow
      icon="toll"
      title="强制按 token 计费"
      subtitle={
        enabled
          ? '已开启：设定最多 5 万字，用户聊天只能按 token 计费'
          : '设定要写超过 5000 字时开启，最多可写 5 万字；用户聊天将只能按 token 计费'
      }
      value={enabled}
      onChange={(wanted) => void change(wanted)}
      testId="force-token-billing-switch"
    />
  )
}

interface ScreenshotProtectionSwitchProps {
  value: boolean
  onChange: (value: boolean) => void
}

export const ScreenshotProtectionSwitch = ({ value, onChange }: ScreenshotProtectionSwitchProps) => (
  <FormSwitchRow
    icon="screen_lock_portrait"
    title="防截图保护"
    subtitle={
      value
        ? '其他人在它的主页、首页卡片和聊天页不能截屏录屏（安卓），你自己不受影响'
        : '开启后，其他人截不到它的形象图，但也没法截图分享和它的聊天'
    }
    accent="#5aa9ff"
    value={value}
    onChange={onChange}
    testId="screenshot-protection-switch"
  />
)

interface BeautyOptionsProps {
  hasBeauty: boolean
  allowScript: boolean
  /**
   * Carries only the fields that change, for the owner to merge. Switching HTML off also sends
   * allowScript: false, or the permission would stay set while its row is hidden.
   */
  onChange: (fields: { hasBeauty?: boolean; allowScript?: boolean }) => void
}

/** Allow HTML in the introduction, and scripts in that HTML. */
export const BeautyOptions = ({ hasBeauty, allowScript, onChange }: BeautyOptionsProps) => (
  <>
    <FormSwitchRow
      icon="palette"
      title="简介美化"
      subtitle="开启后，对外简介可以写 HTML 和 CSS，做成带排版的卡片"
      value={hasBeauty}
      onChange={(value) => onChange(value ? { hasBeauty: true } : { hasBeauty: false, allowScript: false })}
      testId="beauty-switch"
    />
    {hasBeauty && (
      <FormSwitchRow
        icon="javascript"
        title="允许加载 JS"
        subtitle={
          allowScript
            ? '提交后需要通过审核才会生效。审核员会看到你申请了这一项'
            : '让简介和聊天里的 HTML 执行脚本、加载外部音乐和图片'
        }
        accent="var(--warning)"
        value={allowScript}
        onChange={(value) => onChange({ allowScript: value })}
        testId="script-switch"
      />
    )}
    {hasBeauty && allowScript && (
      <div className={styles.card}>
        <FormNotice
          icon="warning_amber"
          accent="var(--warning)"
          text="开了这一项，你的智能体需要重新过审。审核不通过的话它会一直保持下架状态，所以请在简介里只放你自己写的、用途清楚的脚本。"
        />
      </div>
    )}
  </>
)
