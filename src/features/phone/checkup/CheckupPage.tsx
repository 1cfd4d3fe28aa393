/*
 * Shows an agent's phone, on which the user opens apps and orders reports. `createCheckupActions`
 * holds the state and the actions, and this component passes them to `PhoneFace` and the title
 * bar. The catalogue decides what is visible: without one there are neither actions nor a phone,
 * but a view for loading or failure. The agent's name and picture come from the chat header, apart
 * from the catalogue.
 */
import { useEffect } from 'react'
import { useHolder } from '@/core/holders'
import { type ScreenProps, usePageHolder } from '@/core/router'
import { openHeader } from '@/shared/microChat/header/headers'
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { PageFrame } from '@/ui/PageFrame'
import { UnloadedView } from '@/ui/UnloadedView'
import styles from './CheckupPage.module.css'
import { createCheckupActions } from './checkupActions'
import { PhoneFace } from './phone/PhoneFace'
import { UNAVAILABLE } from './report/openReport'

const EnergyChip = ({ energy }: { energy: number }) => (
  <span className={styles.energy}>
    <Icon name="bolt" size={14} label="能量" />
    {energy}
  </span>
)

/** The agent hands over its phone, and the user looks into its apps. */
export default function CheckupPage({ agentId }: ScreenProps<'/dezIVCheckIn'>) {
  const checkup = usePageHolder((page) => createCheckupActions(page, agentId))
  // Both holders are created through `usePageHolder`, so they belong to the page and aren't made
  // anew with each render.
  const { agentName, agentAvatar } = useHolder(usePageHolder((page) => openHeader(page, agentId)))
  // Only the value is read here, so a catalogue that is already there stays on screen during a
  // reload or after a failed one, as long as the holder keeps it.
  const { value: catalog } = useHolder(checkup.state)
  const asking = useHolder(checkup.asking)
  const busyType = useHolder(checkup.busyType)
  // also when the user returns to the page: a report may be finished, and the balance may have changed
  useEffect(() => void checkup.refresh(), [checkup])
  return (
    <PageFrame
      title="查岗"
      fixed
      actions={
        catalog && (
          <div className={styles.actions}>
            <Tappable className={styles.records} onTap={checkup.openRecords} testId="checkup-records">
              <Icon name="receipt_long" size={16} />
              查岗记录
            </Tappable>
            <EnergyChip energy={catalog.energy} />
          </div>
        )
      }
    >
      {catalog ? (
        <PhoneFace
          catalog={catalog}
          agentName={agentName}
          avatarUrl={agentAvatar}
          busyType={busyType}
          asking={asking}
          onAsk={checkup.askForPhone}
          onOpen={checkup.open}
          onRecheck={checkup.recheck}
          onLocked={checkup.tellRefusal}
        />
      ) : (
        <UnloadedView holder={checkup} failedText={UNAVAILABLE} />
      )}
    </PageFrame>
  )
}
