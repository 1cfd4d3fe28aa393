import { useEffect, useState } from 'react'
import { router } from '@/core/router'
import { haptic } from '@/platform/phone'
import { PageFrame } from '@/ui/PageFrame'
import { Spinner } from '@/ui/Spinner'
import { ChatHtmlPageView } from '../html/ChatHtmlPageView'
import styles from './intro.module.css'
import { wrapPlainTextAsHtml } from './introText'

export interface Introduction {
  /** HTML or plain text. */
  introduction: string
  agentName: string
  /** The agent's `allow_script`, which is set when its scripts have been reviewed. */
  scriptsAllowed: boolean
}

/** After this time, the spinner is hidden even if the page is still loading. */
const COVERED_MS = 4000

function CharacterIntroPage({ introduction, agentName, scriptsAllowed }: Introduction) {
  const [isLoaded, setLoaded] = useState(false)
  useEffect(() => {
    const timer = setTimeout(() => setLoaded(true), COVERED_MS)
    return () => clearTimeout(timer)
  }, [])
  return (
    <PageFrame
      title={<span className={styles.name}>{agentName.trim() || '角色简介'}</span>}
      fixed
      testId="character-intro"
    >
      <ChatHtmlPageView
        html={wrapPlainTextAsHtml(introduction)}
        scriptsAllowed={scriptsAllowed}
        onLoaded={() => setLoaded(true)}
      />
      {!isLoaded && (
        <span className={styles.ring}>
          <Spinner size={24} color="#aa99ff" label="正在打开简介" />
        </span>
      )}
    </PageFrame>
  )
}

/** Opens an agent's whole introduction as a page. */
export function openIntroPage(introduction: Introduction): void {
  haptic('selection')
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
  void router.pushPage(<CharacterIntroPage {...introduction} />)
}
