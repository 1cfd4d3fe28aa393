/*
 * Supplies the dialogs and texts for the questions that `createConversationArchives` asks. They
 * are passed in from outside, so tests can give ready answers instead.
 */
import { openArchivePersonaSheet } from '@/features/talk/personas'
import { askArchiveName, confirmArchiveDeletion, confirmForArchive } from '@/shared/archives/archiveDialogs'
import type { ArchiveQuestions } from './conversationArchives'

const NAME = { testId: 'archive-name' }

export const archiveQuestions: ArchiveQuestions = {
  // An empty name is a valid answer and starts a conversation without one. Only undefined cancels.
  nameNew: () =>
    askArchiveName({
      ...NAME,
      title: '开启新对话？',
      description: '当前对话将被封存为档案，可随时切回继续聊或回看。\n新对话从空白开始，拥有独立的记忆。',
      hint: '给新对话起个名字（可不填）',
      confirmLabel: '开启新对话',
      allowEmpty: true,
    }),
  rename: (name) => askArchiveName({ ...NAME, title: '档案改名', hint: '新的名字', confirmLabel: '保存', name }),
  confirmOpen: (name) =>
    confirmForArchive({ title: `切换到「${name}」？`, message: '当前对话会被封存，可随时再切回来。', label: '切换' }),
  confirmDelete: ({ name, messageCount }) =>
    confirmArchiveDeletion(name, `这个档案里的 ${messageCount} 条消息和它的记忆会一起删除。`, 'archive-delete'),
  // Any result except undefined counts as saved and makes the caller load the list again.
  editPersona: async (agentId, archive) => (await openArchivePersonaSheet(agentId, archive)) !== undefined,
}
