import { useState } from 'react'
import { Icon } from '@/ui/Icon'
import { ChatHtmlView } from '../html/ChatHtmlView'
import { screenHeight } from '../html/screenHeight'
import { type Introduction, openIntroPage } from './CharacterIntroPage'
import styles from './intro.module.css'
import { wrapPlainTextAsHtml } from './introText'

const TEXT_COLOR = 0xffb8b1c4

const FullIntroButton = ({ onTap }: { onTap: () => void }) => (
  <button type="button" className={styles.button} onClick={onTap}>
    <Icon name="open_in_full" size={14} />
    查看完整简介
  </button>
)

/** The introduction at the top of a chat. */
export function BeautifiedIntroCard(introduction: Introduction) {
  return (
    <section className={styles.panel} aria-label="角色简介">
      <ChatHtmlView
        html={wrapPlainTextAsHtml(introduction.introduction)}
        textColor={TEXT_COLOR}
        scriptsAllowed={introduction.scriptsAllowed}
        collapsedMaxHeight={screenHeight() * 0.62}
        introMode
        cornerRadius={8}
        footer={<FullIntroButton onTap={() => openIntroPage(introduction)} />}
      />
    </section>
  )
}

/** The beginning of the introduction on an agent's page. A tap opens the whole text. */
export function HtmlIntroCard(introduction: Introduction) {
  const [overflows, setOverflows] = useState(false)
  const open = () => openIntroPage(introduction)
  return (
    <section className={styles.preview} aria-label="角色简介">
      <div className={styles.content} data-fading={overflows ? '' : undefined}>
        <ChatHtmlView
          html={wrapPlainTextAsHtml(introduction.introduction)}
          textColor={TEXT_COLOR}
          scriptsAllowed={introduction.scriptsAllowed}
          collapsedMaxHeight={screenHeight() * 0.78}
          introMode
          showExpandToggle={false}
          onOverflowChanged={setOverflows}
        />
        <button type="button" className={styles.cover} aria-label="查看完整简介" onClick={open} />
      </div>
      <FullIntroButton onTap={open} />
    </section>
  )
}
