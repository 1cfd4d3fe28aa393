/*
 * Draws the form for sending a red packet. The inputs come from form.fields and go back through
 * form.fill, which also clears the last error, while form.state tells whether a request runs and
 * what went wrong. Validation and sending are left to the form object, so an attempt can go on
 * after the sheet has been closed.
 */
import { useHolder } from '@/core/holders'
import { RestoredNotice, type RestoredWork } from '@/shared/restoredWork'
import { PrimaryButton } from '@/ui/buttons'
import { FormSegmentedChoice } from '@/ui/form/FormChoices'
import { FormSheet } from '@/ui/form/FormSheet'
import { FormFieldLabel, FormTextField } from '@/ui/form/FormTextField'
import { MaxValueFormatter } from '@/ui/form/formatters'
import styles from './RedPacketSheet.module.css'
import type { createRedPacketForm } from './redPacketForm'

/**
 * One limit serves the amount, the number of shares and the chat condition. Being outside the
 * components, the array stays the same object in each render.
 */
const NUMBER = [new MaxValueFormatter(999_999_999)]

interface NumberFieldProps {
  label: string
  hint: string
  /**
   * The text as typed, which may be empty. The form reads an empty text as 0, which means no
   * condition for the chat count but is refused for the amount and the number of shares.
   */
  value: string
  onChange: (text: string) => void
  testId?: string
}

const NumberField = (props: NumberFieldProps) => (
  <FormTextField {...props} formatters={NUMBER} inputMode="numeric" compact />
)

interface RedPacketSheetProps {
  form: ReturnType<typeof createRedPacketForm>
  restored: RestoredWork
  /**
   * Gets true only after a successful send. Closing the sheet by hand passes nothing, and
   * offerRedPacket then asks the form itself for the outcome.
   */
  onClose: (isSent?: boolean) => void
}

export function RedPacketSheet({ form, restored, onClose }: RedPacketSheetProps) {
  const { amount, count, mode, minChatCount, blessing } = useHolder(form.fields)
  const { sending, errorText } = useHolder(form.state)
  // After a failed check or request the sheet stays open with the entered values and the error
  // text. A second tap during a request returns false at once and changes nothing.
  const send = async () => {
    if (await form.send()) onClose(true)
  }
  return (
    <FormSheet
      title="发红包"
      icon="redeem"
      onClose={() => onClose()}
      testId="red-packet-sheet"
      footer={
        <div className={styles.footer}>
          {errorText && (
            <p role="alert" className={styles.error}>
              {errorText}
            </p>
          )}
          <div className={styles.row}>
            <span>{form.balance === undefined ? '余额暂时查不到' : `余额 ${form.balance} 铜币`}</span>
            <PrimaryButton
              label="塞进红包"
              height={44}
              color="linear-gradient(135deg, #f0b94a, #d8922c)"
              glow={false}
              busy={sending}
              onTap={() => void send()}
              testId="red-packet-send"
            />
          </div>
          <p className={styles.note}>24 小时内没抢完的部分会自动退回你的账户。</p>
        </div>
      }
    >
      <RestoredNotice restored={restored} />
      <div className={styles.fields}>
        <NumberField
          label="总金额（铜币）"
          hint="例如 100"
          value={amount}
          onChange={(text) => form.fill({ amount: text })}
          testId="red-packet-amount-field"
        />
        <NumberField
          label="红包个数"
          hint="例如 10"
          value={count}
          onChange={(text) => form.fill({ count: text })}
          testId="red-packet-count-field"
        />
        <div>
          <FormFieldLabel label="红包类型" />
          <FormSegmentedChoice
            label="红包类型"
            accent="var(--gold)"
            value={mode}
            onChange={(value) => form.fill({ mode: value })}
            items={[
              { label: '拼手气', value: 'RANDOM' },
              { label: '均分', value: 'EQUAL' },
            ]}
          />
        </div>
        <NumberField
          label="领取门槛（聊天句数，留空不限）"
          hint="例如 10，粉丝需和 TA 聊满 10 句"
          value={minChatCount}
          onChange={(text) => form.fill({ minChatCount: text })}
        />
        <FormTextField
          label="留言（选填，需审核）"
          hint="恭喜发财，大吉大利"
          value={blessing}
          onChange={(text) => form.fill({ blessing: text })}
          maxLength={30}
          compact
        />
      </div>
    </FormSheet>
  )
}
