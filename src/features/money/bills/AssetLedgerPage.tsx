/*
 * Renders the bill page: one tab per asset, and below it that asset's current balance and its
 * entries. The page obtains both ledgers through usePageHolder and passes the selected one down,
 * so switching tabs only changes which ledger is read. LedgerView takes the balance from the
 * ledger's state and the entries from its paged list, and LedgerRow draws a single entry. Requests
 * are left to the ledger and its list, which the view only asks to refresh.
 */
import { useState } from 'react'
import { apiErrorTextOr } from '@/core/api'
import { useHolder } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import { Icon, type IconName } from '@/ui/Icon'
import { IconTile } from '@/ui/IconTile'
import { PagedList } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { LoadErrorView } from '@/ui/states'
import { TabStrip } from '@/ui/TabStrip'
import { figureSize, groupThousands } from '@/ui/text/groupThousands'
import { formatMonthDayTime } from '@/ui/text/times'
import styles from './AssetLedgerPage.module.css'
import type { Asset, LedgerEntry } from './api'
import { createLedgers, type Ledger } from './ledger'
import { ledgerTypeIcon } from './ledgerIcons'

interface AssetWords {
  name: string
  icon: IconName
  color: string
  none: string
  end: string
}

/**
 * Being a Record over Asset, this stops compiling when an asset is added to the union without its
 * words.
 */
const ASSETS: Record<Asset, AssetWords> = {
  ENERGY: {
    name: '能量',
    icon: 'bolt',
    color: '#a98bff',
    none: '还没有能量收支记录',
    end: '更早的记录不含余额快照',
  },
  COPPER: {
    name: '铜币',
    icon: 'paid',
    color: '#f4c66d',
    none: '还没有铜币收支记录',
    end: '',
  },
}

/**
 * The order here is the order of the tabs. `as const` keeps the values as Asset literals instead
 * of plain strings, so that they fit the ASSETS lookup and setAsset.
 */
const TABS = (['ENERGY', 'COPPER'] as const).map((value) => {
  const { name: label, icon } = ASSETS[value]
  return { value, label, icon }
})

export default function AssetLedgerPage({ asset: first }: { asset: Asset }) {
  const ledgers = usePageHolder(createLedgers)
  // The prop only picks the first tab: useState reads it on the first render, and a later change
  // of it doesn't move the selection.
  const [asset, setAsset] = useState(first)
  return (
    <PageFrame title="我的账单" fixed>
      <TabStrip tabs={TABS} value={asset} onChange={setAsset} look="pill" label="账单" />
      <LedgerView key={asset} ledger={ledgers[asset]} />
    </PageFrame>
  )
}

/**
 * The page keys this view by asset, so a tab switch mounts a new one, while the ledger and its
 * loaded entries live on outside it.
 */
function LedgerView({ ledger }: { ledger: Ledger }) {
  const { balance, unavailable } = useHolder(ledger.state)
  const { name, icon, color, none, end } = ASSETS[ledger.asset]
  const sum = groupThousands(balance)
  // Placed inside both the empty and the filled content, so it scrolls along with the entries. The
  // `failed` view leaves it out.
  const top = (
    <>
      <section className={styles.balance}>
        <p style={{ color }}>
          <Icon name={icon} size={20} />
          当前{name}
        </p>
        <strong style={{ fontSize: figureSize(sum, 40, 246) }}>{sum}</strong>
      </section>
      <h2 className={styles.heading}>收支明细</h2>
    </>
  )
  // Rows are keyed by entry id, and by their place in the list if the id is empty, since several
  // entries without one would otherwise share a key.
  return (
    <ScrollArea className={styles.list} onRefresh={ledger.list.refresh}>
      <PagedList
        list={ledger.list}
        end={end}
        failed={(error, retry) => (
          <LoadErrorView message={apiErrorTextOr(error, '账单暂时无法打开')} retryLabel="重试" onRetry={retry} />
        )}
        empty={
          <>
            {top}
            <section className={styles.nothing}>
              <Icon name={unavailable ? 'hourglass_top' : 'receipt_long_outlined'} size={32} />
              {unavailable ? '账单功能正在初始化，稍后即可查看明细' : none}
            </section>
          </>
        }
      >
        {(entries) => (
          <>
            {top}
            <ul className={styles.entries}>
              {entries.map((entry, place) => (
                <LedgerRow key={entry.id || place} entry={entry} />
              ))}
            </ul>
          </>
        )}
      </PagedList>
    </ScrollArea>
  )
}

/**
 * Only a change above zero counts as a gain: 600 is shown as "+600" and sets `data-gain`, whereas
 * -30 brings its own sign and 0 stays bare, both without the attribute.
 */
function LedgerRow({ entry }: { entry: LedgerEntry }) {
  const { changeAmount, balanceAfter, businessType, description, createTime } = entry
  return (
    <li data-gain={changeAmount > 0 ? '' : undefined}>
      <IconTile icon={ledgerTypeIcon(businessType)} color="var(--tone)" size={36} />
      <span className={styles.words}>
        <strong>{description}</strong>
        <small>{formatMonthDayTime(createTime)}</small>
      </span>
      <span className={styles.amount}>
        <strong>{changeAmount > 0 ? `+${changeAmount}` : changeAmount}</strong>
        <small>余额 {balanceAfter}</small>
      </span>
    </li>
  )
}
