/*
 * Shows the user's coin balance, the totals earned and spent, and the transactions. The summary
 * reads the shared `microWallet`, while the rows come from a ledger that belongs to this page. The
 * two are linked: the ledger's first page also sets `microWallet`, and a changed balance there
 * makes the ledger renew itself. Until there is a wallet, the ledger's own state is shown instead
 * of the content.
 */
import { useHolder } from '@/core/holders'
import { router, usePageHolder } from '@/core/router'
import { type MicroWalletSummary, microWallet } from '@/shared/microWallet'
import { IconButton } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import { PagedList } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { EmptyStateView } from '@/ui/states'
import { figureSize, groupThousands } from '@/ui/text/groupThousands'
import { formatMonthDayTime } from '@/ui/text/times'
import { UnloadedView } from '@/ui/UnloadedView'
import { type MicroWalletEntry, walletEntryIcon } from '../records/wallet'
import look from '../storeLook.module.css'
import styles from './WalletPage.module.css'
import { createLedger } from './wallet'

interface StatProps {
  icon: IconName
  caption: string
  value: number
  /**
   * Only selects the style through `data-kind`. The number is shown as it comes, without a sign.
   */
  kind: 'in' | 'out'
}

function WalletStat({ icon, caption, value, kind }: StatProps) {
  // The font size is worked out from the grouped text, since the separators take up room too.
  // Measure the same string that is rendered.
  const sum = groupThousands(value)
  return (
    <div className={styles.stat} data-kind={kind}>
      <span className={styles.tile}>
        <Icon name={icon} size={17} />
      </span>
      <div>
        <strong style={{ fontSize: figureSize(sum, 14, 78) }}>{sum}</strong>
        <small>{caption}</small>
      </div>
    </div>
  )
}

function SummaryCard({ wallet }: { wallet: MicroWalletSummary }) {
  const balance = groupThousands(wallet.coinBalance)
  return (
    <section className={styles.summary}>
      <h2>
        <Icon name="toll" size={18} />
        可用虚拟币
      </h2>
      <p className={styles.balance} style={{ fontSize: figureSize(balance, 38, 250) }} data-testid="micro-balance">
        {balance}
      </p>
      <div className={styles.stats}>
        <WalletStat icon="south_west" caption="累计获得" value={wallet.totalEarned} kind="in" />
        <WalletStat icon="north_east" caption="累计使用" value={wallet.totalSpent} kind="out" />
      </div>
    </section>
  )
}

/**
 * Only an amount above 0 counts as `in` and gets a plus sign; a negative one brings its own minus.
 * So 12 shows as +12, -12 as -12, and 0 as a plain 0 in the `out` style.
 */
const EntryRow = ({ entry }: { entry: MicroWalletEntry }) => (
  <li className={styles.entry} data-kind={entry.changeAmount > 0 ? 'in' : 'out'}>
    <span className={styles.tile}>
      <Icon name={walletEntryIcon(entry)} size={19} />
    </span>
    <span className={styles.words}>
      <strong>{entry.description}</strong>
      <time>{formatMonthDayTime(entry.createTime)}</time>
    </span>
    <span className={styles.amount}>
      <strong>
        {entry.changeAmount > 0 && '+'}
        {entry.changeAmount}
      </strong>
      <small>余额 {entry.balanceAfter}</small>
    </span>
  </li>
)

export default function MicroWalletPage() {
  const ledger = usePageHolder(createLedger)
  // Shared with other code, so a wallet may be there before this page's ledger has loaded. The
  // summary then shows at once.
  const { value: wallet } = useHolder(microWallet.state)
  const visitStore = async () => {
    await router.push('/simMicroStore')
    // Needed although the ledger watches the balance: earning 12 coins and spending 12 leaves the
    // balance as it was, so the watch wouldn't notice the two new transactions.
    void ledger.renew()
  }
  const draw = () => {
    // Asks for the wallet, not the ledger. Once there is a wallet, the state of the transactions
    // is left to `PagedList`, and the summary stays in place.
    if (!wallet) return <UnloadedView holder={ledger} failedText="微聊钱包暂时无法打开" retryLabel="重试" />
    return (
      <>
        <SummaryCard wallet={wallet} />
        <h2 className={styles.heading}>最近明细</h2>
        <PagedList
          list={ledger}
          empty={
            <EmptyStateView
              compact
              icon="receipt_long_outlined"
              title="还没有虚拟币明细"
              message="智能体转账给你，或卖出商品，都会有虚拟币"
            />
          }
        >
          {(entries) => (
            <ul className={styles.ledger}>
              {entries.map((entry) => (
                <EntryRow key={entry.id} entry={entry} />
              ))}
            </ul>
          )}
        </PagedList>
      </>
    )
  }
  return (
    <PageFrame
      title="微聊钱包"
      actions={
        <IconButton
          icon="storefront"
          size={22}
          color="var(--accent)"
          label="前往商店"
          onTap={() => void visitStore()}
        />
      }
      onRefresh={ledger.refresh}
      className={look.store}
      testId="micro-wallet"
    >
      <div className={styles.body}>{draw()}</div>
    </PageFrame>
  )
}
