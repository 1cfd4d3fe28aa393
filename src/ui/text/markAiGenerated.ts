const MARK = '【AI生成】'

/** Adds a mark to texts of an AI before they are copied, so that it is visible wherever they are pasted. */
export const markAiGenerated = (text: string): string => (text.startsWith(MARK) ? text : MARK + text)
