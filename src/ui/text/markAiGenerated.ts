const MARK = '【AI生成】'

/** What an AI wrote carries that with it wherever it is pasted. */
export const markAiGenerated = (text: string): string => (text.startsWith(MARK) ? text : MARK + text)
