/*
 * Shows one transfer and lets the user accept it where that is possible. The outer component
 * checks the id, and TransferDetail creates the holder that loads the transfer and receives the
 * coins. The page renders what this holder publishes: the transfer, a loading error, and the set
 * of ids that are being received. StateCard and Facts only display the loaded transfer.
 */
import { apiErrorTextOr } from '@/core/api'
import { useHolder, useLoaded } from '@/core/holders'
import { type ScreenProps, useBackGuard, usePageHolder } from '@/core/router'
import { PrimaryButton } from '@/ui/buttons'
import { mustWaitForSending } from '@/ui/feedback'
import { Icon, type IconName } from '@/ui/Icon'
import { PageFrame } from '@/ui/PageFrame'
import { EmptyStateView, LoadErrorView, LoadingView } from '@/ui/states'
import { formatWrittenTime } from '@/ui/text/times'
import styles from './TransferDetailPage.module.css'
import { type Transfer, titleOf } from './transfer'
import { createTransferDetail } from './transferDetail'

/** Shows the state of a transfer in a chat. If an agent has sent the coins, the user accepts them here. */
export default function TransferDetailPage({ transferId }: ScreenProps<'/dezIVTransferDetail'>) {
  // An id of spaces counts as missing. The check is in this component so that the hooks below run
  // only with a usable id.
  const id = transferId.trim()
  if (id) return <TransferDetail transferId={id} />
  return (
    <PageFrame title="转账详情">
      <EmptyStateView icon="receipt_long" title="缺少 transfer_id" />
    </PageFrame>
  )
}

function TransferDetail({ transferId }: { transferId: string }) {
  // The holder belongs to the page, which it gets as an argument to be able to close it with a
  // result.
  const detail = usePageHolder((page) => createTransferDetail(page, transferId))
  const { value: transfer, error } = useLoaded(detail.transfer)
  // The set can hold several ids, but only this transfer makes the button busy and blocks going
  // back.
  const isReceiving = useHolder(detail.receiving, (ids) => ids.has(transferId))
  // the chat that has opened this page needs the result
  useBackGuard(() => !mustWaitForSending(isReceiving))
  // A loaded transfer takes precedence over an error, so the cards stay if a later refresh fails.
  // The error view appears only if there is nothing to show. Pulling to refresh is possible once a
  // transfer is loaded.
  return (
    <PageFrame title="转账详情" onRefresh={transfer && detail.refresh} testId="transfer-detail">
      {transfer ? (
        <div className={styles.cards}>
          <StateCard transfer={transfer} />
          <Facts transfer={transfer} />
          {transfer.canReceive && (
            <div className={styles.receive}>
              <PrimaryButton
                label="确认收款"
                glow={false}
                busy={isReceiving}
                testId="transfer-receive"
                onTap={() => void detail.receive()}
              />
              <p>领取后会在聊天记录中新增一条“已收款”消息。</p>
            </div>
          )}
        </div>
      ) : error ? (
        <LoadErrorView
          title={apiErrorTextOr(error, '请求失败，请稍后重试')}
          onRetry={() => void detail.transfer.refresh()}
        />
      ) : (
        <LoadingView />
      )}
    </PageFrame>
  )
}

/**
 * Only final states are listed. StateCard gives any other status, such as WAITING, the clock icon.
 */
const LOOKS: Readonly<Record<string, readonly [icon: IconName, color: string]>> = {
  ACCEPTED: ['check', '#07c160'],
  RETURNED: ['undo', '#e1a35e'],
  EXPIRED: ['timer_off', '#e1a35e'],
}

function StateCard({ transfer }: { transfer: Transfer }) {
  const [icon, color] = LOOKS[transfer.status] ?? ['schedule', '#ffa93a']
  return (
    <section className={styles.state}>
      <span className={styles.emblem} style={{ background: color }}>
        <Icon name={icon} size={38} />
      </span>
      <h2>{titleOf(transfer)}</h2>
      <p className={styles.amount}>
        {transfer.amount.toFixed(0)} <small>虚拟币</small>
      </p>
      {transfer.remark && <p className={styles.remark}>{transfer.remark}</p>}
    </section>
  )
}

function Facts({ transfer }: { transfer: Transfer }) {
  // The defaults replace only undefined fields.
  const { status, statusText, createTime = '--', acceptTime = '', returnTime = '', expireTime = '' } = transfer
  // A row with an empty value is left out below. The time of the automatic return matters only
  // while the transfer is waiting, so an accepted transfer has no such row.
  const facts = [
    ['当前状态', statusText],
    ['转账时间', formatWrittenTime(createTime)],
    ['收款时间', formatWrittenTime(acceptTime)],
    ['退还时间', formatWrittenTime(returnTime)],
    ['自动退还', status === 'WAITING' ? formatWrittenTime(expireTime) : ''],
  ]
  return (
    <dl className={styles.facts}>
      {facts.map(
        ([label, value]) =>
          value && (
            <div key={label}>
              <dt>{label}</dt>
              <dd>{value}</dd>
            </div>
          ),
      )}
    </dl>
  )
}
