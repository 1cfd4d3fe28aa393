/*
 * Creates one `PhoneApp` for the page and hands it to the call log, the address book and the
 * dialer, so all three work on the same lists and typed number. Until both lists are loaded,
 * `UnloadedView` takes the place of the tabs, the dialer included.
 */
import { useState } from 'react'
import { useLoaded } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import { DesktopBackButton } from '@/features/phone/desktop'
import { NavigationBar } from '@/ui/NavigationBar'
import { UnloadedView } from '@/ui/UnloadedView'
import { DialerTab } from './DialerTab'
import { AddressBookList, CallLogList } from './lists'
import styles from './PhoneAppPage.module.css'
import { createPhoneApp, LOAD_FAILED } from './phoneApp'

/**
 * `value` must equal the place in this array and in the one built by `draw`: 2 picks both the
 * title 拨号键盘 and the `DialerTab`.
 */
const TABS = [
  { value: 0, label: '最近通话', icon: 'history' },
  { value: 1, label: '通讯录', icon: 'contacts' },
  { value: 2, label: '拨号键盘', icon: 'dialpad' },
] as const

/** The phone app, where the user calls agents. */
export default function PhoneAppPage() {
  const phone = usePageHolder(createPhoneApp)
  const { value } = useLoaded(phone.lists)
  const [tab, setTab] = useState<number>(0)

  const draw = () => {
    // Only applies until the first successful load: a failed reload keeps the old `value`.
    if (!value) return <UnloadedView holder={phone.lists} failedText={LOAD_FAILED} icon="phone_disabled" />
    return [
      <CallLogList key="calls" calls={value.calls} phone={phone} />,
      <AddressBookList key="contacts" contacts={value.contacts} phone={phone} />,
      <DialerTab key="dialer" phone={phone} />,
    ].map((view, place) => (
      // all tabs stay rendered, so that each keeps its scroll position
      <div key={view.key} className={styles.tab} hidden={place !== tab}>
        {view}
      </div>
    ))
  }
  return (
    <div className={styles.page} data-testid="phone-app">
      <header className={styles.bar}>
        <DesktopBackButton />
        <h1>{TABS[tab]?.label}</h1>
      </header>
      <main className={styles.body}>{draw()}</main>
      <div className={styles.tabs}>
        <NavigationBar items={TABS} value={tab} onChange={setTab} />
      </div>
    </div>
  )
}
