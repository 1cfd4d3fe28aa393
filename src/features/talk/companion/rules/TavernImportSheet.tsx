import { useEffect, useRef, useState } from 'react'
import { readClipboard } from '@/platform/clipboard'
import { FormMainButton, FormSecondaryButton } from '@/ui/form/FormButtons'
import { FormErrorBanner } from '@/ui/form/FormErrorBanner'
import { FormSheet } from '@/ui/form/FormSheet'
import { FormTextField } from '@/ui/form/FormTextField'
import { showAppSheet } from '@/ui/sheets'
import { SheetNote } from '../settings/pieces'
import { parseTavernRegexScripts, type TavernImportResult } from './tavernImport'

function TavernImportSheet({ onClose }: { onClose: (result?: TavernImportResult) => void }) {
  const [text, setText] = useState('')
  const [note, setNote] = useState<{ error?: string; info?: string }>({})
  const typed = useRef(false)

  const paste = async (isUnasked: boolean) => {
    const found = (await readClipboard(isUnasked)).trim()
    if (isUnasked) {
      // don't replace what the user has already typed
      if (typed.current || !/[{[]/.test(found)) return
      setNote({ info: '已自动填入剪贴板里的内容，确认无误后点「导入」' })
    } else if (found) setNote({})
    else return setNote({ info: '读不到剪贴板，请长按上面的输入框，选「粘贴」' })
    setText(found)
  }
  const newestPaste = useRef(paste)
  useEffect(() => void newestPaste.current(true), [])

  const submit = () => {
    if (!text.trim()) return setNote({ error: '请先粘贴酒馆正则脚本的 JSON' })
    try {
      const result = parseTavernRegexScripts(text)
      if (result.rules.length > 0) onClose(result)
      else setNote({ error: '没有找到可用的规则：每条规则至少要有 findRegex' })
    } catch {
      setNote({ error: '解析失败：请确认粘贴的是完整的 JSON（从 { 或 [ 开始，到 } 或 ] 结束）' })
    }
  }
  return (
    <FormSheet
      title="导入酒馆正则"
      onClose={() => onClose()}
      footer={<FormMainButton label="导入" icon="download" onTap={submit} testId="tavern-import-submit" />}
    >
      <SheetNote text="把酒馆里导出的正则脚本 JSON 粘贴到下面。单条、多条、角色卡里带的正则都能识别。" />
      <FormTextField
        value={text}
        onChange={(next) => {
          typed.current = true
          setText(next)
          setNote({})
        }}
        hint="长按这里，选「粘贴」"
        minLines={6}
        maxLines={12}
        testId="tavern-import-input"
      />
      <FormErrorBanner message={note.error} />
      <FormSecondaryButton label="从剪贴板粘贴" icon="content_copy" onTap={() => void paste(false)} />
      {note.info && <SheetNote text={note.info} />}
    </FormSheet>
  )
}

/** Lets the user paste regex scripts of other chat apps. Returns undefined if the sheet was closed. */
export const openTavernImport = () =>
  showAppSheet<TavernImportResult>(({ close }) => <TavernImportSheet onClose={close} />)
