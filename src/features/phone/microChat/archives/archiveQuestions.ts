/*
 * Supplies the dialogs in which the user names, restores or deletes a chat archive. They only ask;
 * createChatArchives acts on the answers.
 */
import { askArchiveName, confirmArchiveDeletion, confirmForArchive } from '@/shared/archives/archiveDialogs'
import { archiveName } from './archive'
import type { ArchiveQuestions } from './chatArchives'

const NAME = { testId: 'sim-archive-name' }

export const archiveQuestions: ArchiveQuestions = {
  // An empty name is a valid answer here and differs from undefined, which cancels. The request is
  // then sent without a name.
  nameNew: () =>
    askArchiveName({
      ...NAME,
      title: '存档当前对话',
      description: '现在的聊天记录和记忆会存成一个存档，聊天页变成一段新的对话。想回来时在这里读档。',
      hint: '给这个存档起个名字（可不填）',
      confirmLabel: '存档并开始新对话',
      allowEmpty: true,
    }),
  // The caller ignores an empty or unchanged name.
  rename: (name) => askArchiveName({ ...NAME, title: '存档改名', hint: '新的名字', confirmLabel: '保存', name }),
  confirmLoad(archive) {
    const name = archiveName(archive)
    return confirmForArchive({
      title: `读取「${name}」？`,
      message: `现在的对话会先自动存成一个存档，然后聊天页换成「${name}」里的内容和记忆。`,
      label: '读档',
      testId: 'sim-archive-load-confirm',
    })
  },
  confirmDelete: (archive) =>
    confirmArchiveDeletion(
      archiveName(archive),
      `存档里的 ${archive.messageCount} 条消息和它的记忆会一起删除。`,
      'sim-archive-delete',
    ),
}
