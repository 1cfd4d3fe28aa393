import { useState } from 'react'
import { Tappable, TextButton } from '@/ui/buttons'
import { CheckBox } from '@/ui/choices'
import { Icon } from '@/ui/Icon'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import type { IdentityChoice, LiveIdentity } from '../room/identity'
import styles from './LiveIdentityChooser.module.css'

const OPTIONS = [
  {
    identity: 'public',
    icon: 'account_circle',
    title: '公开身份进入',
    text: '弹幕、礼物、进场提示显示你的昵称和头像，别人可以点进你的主页',
  },
  {
    identity: 'anonymous',
    icon: 'theater_comedy',
    title: '匿名进入',
    text: '所有人（包括作者）只看到「匿名观众」，看不到你的昵称、头像和主页。发弹幕、点赞、送礼、抢福袋都照常',
  },
] as const

interface ChooserProps {
  /** Undefined before the user has entered. */
  readonly current: LiveIdentity | undefined
  readonly isRemembered: boolean
}

function LiveIdentityChooser(props: ChooserProps & { onClose: (choice?: IdentityChoice) => void }) {
  const { current, onClose } = props
  const [isRemembered, setRemembered] = useState(props.isRemembered)
  return (
    <AppBottomSheet
      title={current ? '切换身份' : '选择进入身份'}
      subtitle={current ? '切换后会用新身份重新进入直播间' : '主播和其他观众会看到你选的身份，进去以后也能切换'}
      testId="live-identity-sheet"
    >
      <div className={styles.options}>
        {OPTIONS.map(({ identity, icon, title, text }) => (
          <Tappable
            key={identity}
            className={styles.option}
            testId={`live-identity-${identity}`}
            onTap={() => onClose({ identity, isRemembered })}
          >
            <span className={styles.emblem} data-current={identity === current ? '' : undefined}>
              <Icon name={icon} size={24} />
            </span>
            <span className={styles.words}>
              <strong>
                {title}
                {identity === current && <em>当前</em>}
              </strong>
              <small>{text}</small>
            </span>
          </Tappable>
        ))}
      </div>
      <div className={styles.remember}>
        <CheckBox value={isRemembered} onChange={setRemembered} testId="live-identity-remember">
          <span>记住我的选择，下次直接用这个身份进入（直播间里随时能切换）</span>
        </CheckBox>
      </div>
      <div className={styles.close}>
        <TextButton label={current ? '不切换' : '先不进了'} testId="live-identity-close" onTap={() => onClose()} />
      </div>
    </AppBottomSheet>
  )
}

/** Asks for the user's identity. Before the user has entered, only a button or the back key closes the sheet. */
export const askLiveIdentity = (props: ChooserProps): Promise<IdentityChoice | undefined> =>
  showAppSheet<IdentityChoice>(({ close }) => <LiveIdentityChooser {...props} onClose={close} />, {
    dismissible: props.current ? true : 'back',
    // it opens by itself, and an impatient tap on the room's card would show the user's name to everybody
    careful: true,
  })
