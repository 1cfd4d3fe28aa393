/*
 * Lets the user choose what happens to a finished export, then does it. The sheet itself only
 * returns the choice, and the file is shared or saved after it has closed. Each action handles its
 * own errors with a toast, so a failed share or save doesn't reject the promise the exporter's
 * callback returns.
 */
import { haptic } from '@/platform/phone'
import { saveTextFile, shareTextFile } from '@/platform/textFile'
import { Tappable } from '@/ui/buttons'
import { showToast, tellFailure } from '@/ui/feedback'
import { Icon, type IconName } from '@/ui/Icon'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import type { ExportedChatFile } from './chatExporter'
import styles from './ExportDoneSheet.module.css'

/**
 * The value the sheet closes with, and also the end of each option's test id.
 */
type ExportChoice = 'share' | 'save'

const OPTIONS: readonly { choice: ExportChoice; icon: IconName; title: string; subtitle: string }[] = [
  { choice: 'share', icon: 'share', title: '分享 / 发送', subtitle: '发给微信、QQ，或存到网盘' },
  { choice: 'save', icon: 'download', title: '保存到手机', subtitle: '选一个文件夹，存成 txt 文件' },
]

export const SAVED_INSTEAD = '这里不能直接分享，文件已保存到下载目录'

/**
 * Says something only if the file was saved instead of shared. Other ends pass without a toast.
 */
async function share({ file, agentName, lineCount }: ExportedChatFile) {
  try {
    const end = await shareTextFile(file, `与「${agentName}」的聊天记录（${lineCount} 条）`)
    if (end === 'saved') showToast(SAVED_INSTEAD)
  } catch (error) {
    console.debug('分享失败', error)
    tellFailure(error, '分享失败，请稍后重试', showToast)
  }
}

async function save({ file }: ExportedChatFile) {
  try {
    // Without a true result there is no toast, so the user isn't told of a file that wasn't saved.
    if (await saveTextFile(file)) showToast('已保存')
  } catch (error) {
    console.debug('保存失败', error)
    tellFailure(error, '保存失败，请稍后重试', showToast)
  }
}

/** Offers to share or save the exported file. In the messenger (`look: 'phone'`) there is less text. */
export async function showExportDoneSheet(result: ExportedChatFile, look: 'app' | 'phone' = 'app'): Promise<void> {
  const { agentName, lineCount } = result
  // Moves the count into the title and drops the agent's name: 12 lines give '导出完成，共 12 条' without
  // a subtitle. It also changes the prefix of the test ids.
  const isPhone = look === 'phone'
  const choice = await showAppSheet<ExportChoice>(({ close }) => (
    <AppBottomSheet
      title={isPhone ? `导出完成，共 ${lineCount} 条` : '导出完成'}
      subtitle={isPhone ? undefined : `与「${agentName}」的聊天记录，共 ${lineCount} 条`}
    >
      <div className={styles.options}>
        {OPTIONS.map((option) => (
          <Tappable
            key={option.choice}
            className={styles.option}
            testId={`${isPhone ? 'sim-chat-export' : 'chat-export'}-${option.choice}`}
            onTap={() => {
              haptic()
              close(option.choice)
            }}
          >
            <span className={styles.icon}>
              <Icon name={option.icon} size={18} />
            </span>
            <span className={styles.words}>
              <strong className={styles.title}>{option.title}</strong>
              {!isPhone && <span className={styles.subtitle}>{option.subtitle}</span>}
            </span>
            <Icon name="chevron_right" size={20} color="var(--text-dim)" />
          </Tappable>
        ))}
      </div>
    </AppBottomSheet>
  ))
  // If the sheet was closed without a choice, neither line applies and the file is left alone. The
  // action is awaited, so the promise ends after it.
  if (choice === 'share') await share(result)
  if (choice === 'save') await save(result)
}
