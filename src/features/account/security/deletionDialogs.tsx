import { useEffect, useState } from 'react'
import { TextInput } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import { showAppDialog } from '@/ui/sheets'
import type { AccountDeletionSnapshot } from './accountDeletion'
import styles from './deletionDialogs.module.css'

interface Question {
  onAnswer: (answer: boolean) => void
}

const AccountAssetRow = ({ label, value }: { label: string; value: number }) => (
  <div className={styles.asset}>
    <dt>{label}</dt>
    <dd>{value}</dd>
  </div>
)

function AccountDeletionNotice({ snapshot, onAnswer }: Question & { snapshot: AccountDeletionSnapshot }) {
  const { coolOffDays, agentCount, energy, copperCoins, microCoins } = snapshot
  return (
    <section className={styles.dialog} data-testid="account-deletion-notice">
      <span className={styles.emblem}>
        <Icon name="person_remove" size={26} />
      </span>
      <h2 className={styles.title}>注销账号</h2>
      <dl className={styles.assets}>
        <AccountAssetRow label="能量" value={energy} />
        <AccountAssetRow label="铜币" value={copperCoins} />
        <AccountAssetRow label="微聊虚拟币" value={microCoins} />
      </dl>
      <p className={styles.explanation}>
        {`以上资产将在 ${coolOffDays} 天后清空。\n`}
        {agentCount >= 1 &&
          `你创建的 ${agentCount} 个智能体会保留，但作者将显示为「已注销用户」，且不再出现在搜索与推荐中。\n`}
        {`${coolOffDays} 天内重新登录即可取消注销。`}
      </p>
      <div className={styles.buttons}>
        <button type="button" className={styles.quiet} onClick={() => onAnswer(false)}>
          再想想
        </button>
        <button type="button" className={styles.rose} onClick={() => onAnswer(true)}>
          继续注销
        </button>
      </div>
    </section>
  )
}

const WORD = '注销'

function AccountDeletionFinalConfirm({ onAnswer }: Question) {
  const [text, setText] = useState('')
  return (
    <section className={styles.dialog} data-testid="account-deletion-confirm">
      <h2 className={styles.title}>最后确认</h2>
      <p className={styles.explanation}>请输入「注销」以确认</p>
      <TextInput
        value={text}
        onChange={setText}
        hint={WORD}
        label="请输入「注销」以确认"
        autoFocus
        className={styles.word}
        testId="account-deletion-word"
      />
      <div className={styles.buttons}>
        <button type="button" className={styles.quiet} onClick={() => onAnswer(false)}>
          取消
        </button>
        <button
          type="button"
          className={styles.confirm}
          disabled={text.trim() !== WORD}
          data-testid="account-deletion-submit"
          onClick={() => onAnswer(true)}
        >
          确认注销
        </button>
      </div>
    </section>
  )
}

export const showAccountDeletionNotice = (snapshot: AccountDeletionSnapshot) =>
  showAppDialog<boolean>(({ close }) => <AccountDeletionNotice snapshot={snapshot} onAnswer={close} />)

export const showAccountDeletionFinalConfirm = () =>
  showAppDialog<boolean>(({ close }) => <AccountDeletionFinalConfirm onAnswer={close} />)

function DeletionProgress({ text, answer, onEnd }: { text: string; answer: Promise<unknown>; onEnd: () => void }) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: one answer for each dialog
  useEffect(() => {
    answer.then(onEnd, onEnd)
  }, [answer])
  return (
    <section className={styles.dialog} data-testid="account-deletion-progress">
      <Spinner label={text} />
      <p className={styles.explanation}>{text}…</p>
    </section>
  )
}

export function showDeletionProgress<T>(text: string, answer: Promise<T>): Promise<T> {
  void showAppDialog(({ close }) => <DeletionProgress text={text} answer={answer} onEnd={() => close()} />, {
    dismissible: false,
  })
  return answer
}
