/*
 * Lists the calls of a report, each with an icon and a label for its direction. The fields are
 * read straight from the JSON when a row is rendered, without a record type in between.
 */
import { readMapList } from '@/core/fields'
import { type JsonObject, readText } from '@/core/json'
import { Icon, type IconName } from '@/ui/Icon'
import styles from './Calls.module.css'
import { joinParts, ReportEmpty, ReportSection, RowCard } from './pieces'

/**
 * The satisfies clause checks the icon names but keeps the exact keys, which the lookup by
 * direction relies on.
 */
const KINDS = {
  outgoing: { icon: 'call_made', label: '已拨出' },
  missed: { icon: 'call_missed', label: '未接来电' },
  incoming: { icon: 'call_received', label: '已接来电' },
} as const satisfies Record<string, { icon: IconName; label: string }>

function CallRow({ call }: { call: JsonObject }) {
  const read = (key: string) => readText(call[key])
  // Anything but an exact "outgoing" or "missed" counts as incoming, even an empty text or
  // "MISSED". The result is thus always a key of KINDS.
  const direction = (['outgoing', 'missed'] as const).find((known) => known === read('direction')) ?? 'incoming'
  const { icon, label } = KINDS[direction]
  // A missed call shows no duration, even if the data has one.
  const duration = direction === 'missed' ? '' : read('duration')
  return (
    <div className={styles.call} data-missed={direction === 'missed' || undefined}>
      <Icon name={icon} size={20} className={styles.direction} />
      <div className={styles.words}>
        <strong>{read('contactName') || read('name') || '未知号码'}</strong>
        <p>{joinParts(label, read('note'))}</p>
      </div>
      <div className={styles.end}>
        <p>{read('time')}</p>
        {duration && <p>{duration}</p>}
      </div>
      <Icon name="info_outlined" size={20} color="var(--text-dim)" />
    </div>
  )
}

export function Calls({ payload }: { payload: JsonObject }) {
  const calls = readMapList(payload.calls)
  return (
    <ReportSection>
      {calls.length === 0 ? (
        <ReportEmpty text="最近没有通话" />
      ) : (
        <RowCard rows={calls}>{(call) => <CallRow call={call} />}</RowCard>
      )}
    </ReportSection>
  )
}
