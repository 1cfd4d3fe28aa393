/*
 * Shows a command's result as a card with a one-line preview, and in full in a dialog. The content
 * first goes through the agent's display rules, and the resulting text feeds both views. The
 * dialog splits it into plain and HTML segments and hands the HTML to ChatHtmlView, together with
 * the agent's permission for scripts. The preview and the character count are taken from the text
 * without markup.
 */
import { ChatHtmlView } from '@/features/talk/companion'
import { type DisplayRuleSet, NO_RULES, useDisplayText } from '@/shared/displayRules'
import { splitHtmlSegments } from '@/shared/messageText'
import { Icon } from '@/ui/Icon'
import { showAppDialog } from '@/ui/sheets'
import { reduceHtmlToText } from '@/ui/text/stripHtmlMarkup'
import styles from './CommandResultCard.module.css'

const PREVIEW = 38

/** Returns the text of a result without its markup. */
const readWords = (text: string) =>
  splitHtmlSegments(text).some(({ isHtml }) => isHtml) ? reduceHtmlToText(text) : text

/** The beginning of a result in one line. */
function commandResultPreview(text: string): string {
  // Spreading the string splits it by code points, so the cut can't halve the surrogate pair of an
  // emoji. A line of 38 is shown whole, while one of 39 becomes its first 38 and an ellipsis. Line
  // breaks turn into spaces before the trim, so leading empty lines don't use up the preview.
  const line = [...readWords(text).replaceAll('\n', ' ').trim()]
  return line.length > PREVIEW ? `${line.slice(0, PREVIEW).join('')}…` : line.join('')
}

interface CommandResultCardProps {
  name: string
  content: string
  /** How the agent's author wants texts to look. */
  displayRules?: DisplayRuleSet
  allowScript: boolean
}

/** Shows the beginning of a command's result. A tap opens all of it. */
export function CommandResultCard({ name, content, displayRules = NO_RULES, allowScript }: CommandResultCardProps) {
  // Without rules this gets the shared NO_RULES, which is the same object on each render.
  const text = useDisplayText(displayRules, content, false)
  const open = () =>
    showAppDialog(
      ({ close }) => <CommandResultDialog name={name} text={text} allowScript={allowScript} onClose={() => close()} />,
      { barrier: 0.55, width: 380 },
    )
  return (
    <button type="button" className={styles.card} data-testid="command-result" onClick={() => void open()}>
      <span className={styles.box}>
        <Icon name="auto_awesome" size={18} />
      </span>
      <span className={styles.words}>
        <strong>{name}</strong>
        <span>{commandResultPreview(text)}</span>
      </span>
      <span className={styles.more}>
        <Icon name="chevron_right" size={17} />
      </span>
    </button>
  )
}

interface CommandResultDialogProps {
  name: string
  text: string
  allowScript: boolean
  onClose: () => void
}

function CommandResultDialog({ name, text, allowScript, onClose }: CommandResultDialogProps) {
  const segments = splitHtmlSegments(text)
  return (
    <section className={styles.dialog} data-testid="command-result-dialog">
      <header className={styles.head}>
        <span className={styles.box}>
          <Icon name="auto_awesome" size={19} />
        </span>
        <div className={styles.title}>
          <h2>{name}</h2>
          <p>{[...readWords(text)].length} 字 · 2 能量</p>
        </div>
        <button type="button" className={styles.close} aria-label="关闭" onClick={onClose}>
          <Icon name="close" size={20} />
        </button>
      </header>
      <div className={styles.body}>
        {segments.some(({ isHtml }) => isHtml) ? (
          segments.map((segment, place) => {
            // The place is the key because two segments may have the same text.
            const key = `${place}`
            // Plain text between HTML loses its outer blank lines here, while a result without any
            // HTML is shown untrimmed in the other branch.
            if (!segment.isHtml) return <p key={key}>{segment.text.trim()}</p>
            // The height limit is half of the viewport as measured during this render, for example
            // 400 pixels of 800.
            return (
              <ChatHtmlView
                key={key}
                html={segment.text}
                textColor={0xfff5f2fa}
                scriptsAllowed={allowScript}
                collapsedMaxHeight={document.documentElement.clientHeight / 2}
              />
            )
          })
        ) : (
          <p>{text}</p>
        )}
      </div>
      <footer className={styles.foot}>
        <Icon name="info_outlined" size={13} />
        指令内容不计入对话记忆
      </footer>
    </section>
  )
}
