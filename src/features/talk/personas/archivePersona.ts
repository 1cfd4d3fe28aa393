import { type ConversationArchive, fetchActiveArchive, fetchArchives } from '@/shared/archives'
import { showToast, tellFailure } from '@/ui/feedback'
import { saveArchivePersona } from './api'
import { openSavePersonaSheet } from './SavePersonaSheet'
import { readSavePersona, type SavePersona } from './savePersona'

/** Lets the user have a different persona in one archive of a chat. Returns undefined if nothing was saved. */
export async function openArchivePersonaSheet(
  agentId: string,
  { id, name, isActive, source }: ConversationArchive,
): Promise<SavePersona | undefined> {
  const stored = await openSavePersonaSheet({
    place: `archive ${id}`,
    title: `「${name.trim() || '当前对话'}」的人设`,
    scopePhrase: '这个档案',
    initial: readSavePersona(source),
    async fetchNow() {
      const now = (await fetchArchives(agentId)).find((archive) => archive.id === id)
      return now && readSavePersona(now.source)
    },
    onSave: (persona) => saveArchivePersona(id, persona),
  })
  const effect = isActive ? '，下一条回复起生效' : ''
  if (stored) showToast(stored.custom ? `档案人设已保存${effect}` : '已改回跟随专属 / 全局人设')
  return stored
}

/**
 * Does the same for the archive that is open in a chat. Returns whether a persona was saved, which then applies to the
 * next reply.
 */
export async function editArchivePersona(page: { readonly alive: boolean }, agentId: string): Promise<boolean> {
  let archive: ConversationArchive | undefined
  try {
    archive = await fetchActiveArchive(agentId)
  } catch (error) {
    if (page.alive) tellFailure(error, '档案读取失败', showToast)
    return false
  }
  if (!page.alive) return false
  if (!archive) {
    showToast('还没有对话档案：在「对话档案」里开启新对话后，每个档案都能单独设置人设', { long: true })
    return false
  }
  return archive.id !== '' && (await openArchivePersonaSheet(agentId, archive)) !== undefined
}
