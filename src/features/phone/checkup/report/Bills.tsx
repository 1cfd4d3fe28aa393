/*
 * Shows the totals of spending and income above a card with one row for each bill. Both the rows
 * and the totals come from a single call of readBills, and this code only lays them out. Without
 * bills, the totals are left out too.
 */
import type { JsonObject } from '@/core/json'
import { Icon } from '@/ui/Icon'
import styles from './Bills.module.css'
import { type Bill, readBills } from './billAmounts'
import { joinParts, NoteBox, ReportEmpty, ReportSection, RowCard, tintOf } from './pieces'

const BillRow = ({ bill }: { bill: Bill }) => {
  // isIncome sets both the direction of the arrow and the mark on the amount, while isWarning only
  // affects the note.
  const { title, subtitle, amount, time, note, isWarning, isIncome } = bill
  // Subtitle and time share one line, which is dropped if the joined text is empty.
  const detail = joinParts(subtitle, time)
  return (
    <div className={styles.bill}>
      <span className={styles.badge} style={{ background: tintOf(title) }}>
        <Icon name={isIncome ? 'south_west' : 'north_east'} size={18} />
      </span>
      <div className={styles.words}>
        <strong>{title}</strong>
        {detail && <p>{detail}</p>}
      </div>
      <strong className={styles.amount} data-income={isIncome || undefined}>
        {amount}
      </strong>
      {note && (
        <div className={styles.note}>
          <NoteBox note={note} isWarning={isWarning} />
        </div>
      )}
    </div>
  )
}

export function Bills({ payload }: { payload: JsonObject }) {
  const { bills, spent, earned } = readBills(payload)
  return (
    <ReportSection>
      {bills.length === 0 ? (
        <ReportEmpty text="最近没有账单" />
      ) : (
        <>
          <dl className={styles.totals}>
            <div>
              <dt>支出</dt>
              <dd>{spent}</dd>
            </div>
            <div>
              <dt>收入</dt>
              <dd>{earned}</dd>
            </div>
          </dl>
          <RowCard rows={bills}>{(bill) => <BillRow bill={bill} />}</RowCard>
        </>
      )}
    </ReportSection>
  )
}
