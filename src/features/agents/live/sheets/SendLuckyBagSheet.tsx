import { type ReactNode, useState } from 'react'
import { useHolder } from '@/core/holders'
import { useBackGuard, usePage } from '@/core/router'
import { PrimaryButton, Tappable } from '@/ui/buttons'
import { mustWaitForSending } from '@/ui/feedback'
import { FormChoiceChips } from '@/ui/form/FormChoices'
import { FormErrorBanner } from '@/ui/form/FormErrorBanner'
import { FormTextField } from '@/ui/form/FormTextField'
import { Icon } from '@/ui/Icon'
import { ignoreEarlyPayment } from '@/ui/ignoreEarlyTaps'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import { BAG_CONDITIONS } from '../records/luckyBag'
import { createBagForm, readWholeNumber } from '../room/bagForm'
import type { LiveRoom } from '../room/liveRoom'
import { LuckyBagPicture } from '../view/LuckyBagPicture'
import styles from './SendLuckyBagSheet.module.css'

const chipsOf = (numbers: readonly number[], label: (number: number) => string = String) =>
  numbers.map((number) => ({ value: String(number), label: label(number) }))

const COINS = chipsOf([50, 100, 200, 500])
const PLACES = chipsOf([1, 3, 5, 10], (places) => `${places} 人`)
const SECONDS = chipsOf([30, 60, 120, 180], (time) => (time < 60 ? `${time} 秒` : `${time / 60} 分钟`))
const REFILLS = chipsOf([200, 500, 1000, 2000])

type BagForm = ReturnType<typeof createBagForm>

function SendLuckyBagSheet({ room, onClose }: { room: LiveRoom; onClose: () => void }) {
  const page = usePage()
  const [form] = useState(() => createBagForm(page, room.pool, room.bag))
  const { isFilling, isBusy, error } = useHolder(form.state)
  const coins = useHolder(room.pool.coins)
  // if the sheet were closed now, it would be unclear whether the coins were spent
  useBackGuard(() => !mustWaitForSending(form.state.get().isBusy))
  // replaces the button that fills the pool
  const footer = !isFilling && (
    <div className={styles.send} ref={ignoreEarlyPayment}>
      <SendButton form={form} onSent={onClose} />
    </div>
  )
  return (
    <AppBottomSheet testId="send-lucky-bag" footer={footer}>
      <header className={styles.header}>
        <LuckyBagPicture size={34} />
        <h2>发个福袋</h2>
        <Tappable className={styles.pool} onTap={isBusy ? undefined : form.togglePool} testId="lucky-bag-pool">
          福袋池 {coins ?? '…'}
          <Icon name={isFilling ? 'expand_less' : 'add_circle'} size={16} />
        </Tappable>
      </header>
      <p className={styles.note}>
        铜币从你的福袋池扣；到点只在真实参与的观众里抽，没人参与或除不尽的零头退回池里。主播自己发的福袋也从这个池出。
      </p>
      {isFilling ? <PoolForm form={form} /> : <SendForm form={form} />}
      <FormErrorBanner message={error} />
    </AppBottomSheet>
  )
}

const Part = ({ title, hint, children }: { title: string; hint?: ReactNode; children: ReactNode }) => (
  <section className={styles.part}>
    <h3>
      {title}
      {hint && <small>{hint}</small>}
    </h3>
    {children}
  </section>
)

function SendButton({ form, onSent }: { form: BagForm; onSent: () => void }) {
  const { coins: coinsText, isBusy } = useHolder(form.state)
  const coins = readWholeNumber(coinsText)
  const send = async () => {
    if (await form.send()) onSent()
  }
  return (
    <PrimaryButton
      label={coins < 1 ? '发出福袋' : `发出 ${coins} 铜币福袋`}
      busy={isBusy}
      testId="lucky-bag-send"
      onTap={() => void send()}
    />
  )
}

/** On low screens, the field would appear outside the visible area. */
function bringIntoView(field: HTMLElement | null) {
  field?.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
}

function SendForm({ form }: { form: BagForm }) {
  const { coins: coinsText, places, condition, command, seconds } = useHolder(form.state)
  const coins = readWholeNumber(coinsText)
  return (
    <>
      <Part title="总金额（铜币）">
        <FormChoiceChips
          items={COINS}
          value={String(coins)}
          onChange={(text) => form.change({ coins: text })}
          label="总金额"
          accent="var(--rose)"
        />
        <FormTextField
          hint="自定义"
          value={coinsText}
          inputMode="numeric"
          compact
          maxLength={7}
          onChange={(text) => form.change({ coins: text })}
          testId="lucky-bag-coins"
        />
      </Part>
      <Part title="中奖名额" hint={coins > 0 && `每人约 ${Math.floor(coins / places)} 铜币`}>
        <FormChoiceChips
          items={PLACES}
          value={String(places)}
          onChange={(text) => form.change({ places: readWholeNumber(text) })}
          label="中奖名额"
          accent="var(--rose)"
        />
      </Part>
      <Part title="领取条件">
        <FormChoiceChips
          items={BAG_CONDITIONS}
          value={condition}
          onChange={(next) => form.change({ condition: next })}
          label="领取条件"
          accent="var(--rose)"
        />
        {condition === 'COMMAND' && (
          <div ref={bringIntoView}>
            <FormTextField
              hint="口令，比如「今晚吃鸡」"
              value={command}
              compact
              maxLength={8}
              onChange={(text) => form.change({ command: text })}
              testId="lucky-bag-new-command"
            />
          </div>
        )}
      </Part>
      <Part title="开奖倒计时">
        <FormChoiceChips
          items={SECONDS}
          value={String(seconds)}
          onChange={(text) => form.change({ seconds: readWholeNumber(text) })}
          label="开奖倒计时"
          accent="var(--rose)"
        />
      </Part>
    </>
  )
}

function PoolForm({ form }: { form: BagForm }) {
  const { refill, isBusy } = useHolder(form.state)
  return (
    <Part title="给福袋池充值（扣你的铜币）">
      <FormChoiceChips
        items={REFILLS}
        value={refill.trim()}
        onChange={(text) => form.change({ refill: text })}
        label="充值金额"
        accent="var(--rose)"
      />
      <div className={styles.refill}>
        <FormTextField
          hint="自定义金额"
          value={refill}
          inputMode="numeric"
          compact
          maxLength={7}
          onChange={(text) => form.change({ refill: text })}
          testId="lucky-bag-refill"
        />
        <PrimaryButton label="充入" height={44} busy={isBusy} testId="lucky-bag-fill" onTap={() => void form.fill()} />
      </div>
    </Part>
  )
}

/** For the room's author. */
export const openSendLuckyBag = (room: LiveRoom): Promise<unknown> =>
  showAppSheet(({ close }) => <SendLuckyBagSheet room={room} onClose={close} />, { careful: true })
