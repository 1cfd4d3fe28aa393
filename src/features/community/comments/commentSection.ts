import { apiErrorTextOr, isFailureTold, isPhoneBindRequired } from '@/core/api'
import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { session } from '@/core/session'
import type { RedPacketOutcome } from '@/features/community/redPackets'
import { fetchActiveRedPacket } from '@/shared/comments/api'
import type { CommentTarget } from '@/shared/comments/comment'
import type { CommentList } from '@/shared/comments/commentList'
import type { CommentWriter } from '@/shared/comments/commentWriter'
import { type CommentRedPacket, changedRedPacket } from '@/shared/comments/redPacket'
import { isRefusal } from '@/shared/outbox'
import { showToast, tellFailure } from '@/ui/feedback'
import {
  fetchCommentPermission,
  fetchCommentSettings,
  fetchTargetSummary,
  setCommentPermission,
  setCommentsClosed,
} from './api'
import {
  type CommentPermission,
  type CommentSettings,
  canWriteComment,
  closingResultMessage,
  isManageable,
  type Permission,
  permissionDeniedText,
} from './commentSettings'
import type { CommentTargetSummary } from './targetSummary'

export interface SectionState {
  readonly userId: string
  readonly permission: CommentPermission | undefined
  readonly savingPermission: boolean
  readonly settings: CommentSettings | undefined
  /** The service has refused a request because the comments are closed. `settings` may be older than that. */
  readonly closedByService: boolean
  /** The comments are being closed or opened. */
  readonly switching: boolean
  readonly redPacket: CommentRedPacket | undefined
}

const FIRST_STATE: SectionState = {
  userId: '',
  permission: undefined,
  savingPermission: false,
  settings: undefined,
  closedByService: false,
  switching: false,
  redPacket: undefined,
}

export const areCommentsClosed = (
  { closedByService, settings }: SectionState,
  summary: CommentTargetSummary | undefined,
): boolean => closedByService || (settings?.commentsClosed ?? summary?.commentsClosed ?? false)

/**
 * Everything about the comments of an agent or story except for the comments themselves: who may write, whether they
 * are closed, and the red packet.
 */
export function createCommentSection(page: Pick<Page, 'alive' | 'latest' | 'onClose'>, target: CommentTarget) {
  const state = stateHolder(FIRST_STATE)
  const summary = asyncHolder(() => fetchTargetSummary(target))
  const hasControls = isManageable(target)
  const isClosed = () => hasControls && areCommentsClosed(state.get(), summary.state.get().value)
  let comments: { list: CommentList; writer: CommentWriter } | undefined

  /** Loads something in the background. If it fails, the state stays as it is. */
  async function load<T>(name: string, ask: () => Promise<T>, use: (answer: T) => void) {
    if (!hasControls) return
    const isLatest = page.latest(name)
    try {
      const answer = await ask()
      if (isLatest()) use(answer)
    } catch (error) {
      console.debug(`${name}：`, error)
    }
  }

  const loadRedPacket = () =>
    load(
      'red packet',
      () => fetchActiveRedPacket(target.id),
      (redPacket) => state.patch({ redPacket }),
    )

  const loadPermission = () =>
    load(
      'permission',
      () => fetchCommentPermission(target.id),
      (permission) => {
        state.patch({ permission })
        if (!canWriteComment(permission)) comments?.writer.reply(undefined)
      },
    )

  const loadSettings = () =>
    load(
      'settings',
      () => fetchCommentSettings(target.id),
      (settings) => {
        const wasClosed = isClosed()
        state.patch({ settings, closedByService: false })
        if (!wasClosed || settings.commentsClosed) return
        void comments?.list.reopen()
        void loadRedPacket()
        void loadPermission()
      },
    )

  /** Also drops the answer of a running request. */
  const dropRedPacket = () => {
    page.latest('red packet')
    state.patch({ redPacket: undefined })
  }

  /** Call this when the service refuses a request because the author has closed the comments. */
  function noteClosed() {
    if (!page.alive || state.get().closedByService) return
    // Without settings, nothing would tell that the comments are open again. So they aren't marked as closed, and the
    // user is told at each refusal.
    state.patch({ closedByService: hasControls })
    dropRedPacket()
    comments?.writer.reply(undefined)
    showToast('作者已关闭评论区')
    void loadSettings()
  }

  void summary.ensure()
  void session.readUserId().then((userId) => page.alive && state.patch({ userId: userId ?? '' }))
  page.onClose(changedRedPacket.watch((changed) => changed?.agentId === target.id && void loadRedPacket()))
  void loadRedPacket()
  void loadSettings()
  void loadPermission()

  return {
    state: state as Watchable<SectionState>,
    summary,
    hasControls,
    isClosed,
    noteClosed,
    loadSettings,

    /** Connects the page's list of comments and its input. */
    attend(list: CommentList, writer: CommentWriter) {
      comments = { list, writer }
      page.onClose(list.closed.watch((closed) => closed && noteClosed()))
    },

    refresh: () => Promise.all([loadPermission(), loadRedPacket(), loadSettings(), comments?.list.refresh()]),

    /** Call this when the service refuses a comment because only mutual followers of the author may write. */
    noteRefused(error: unknown) {
      if (!page.alive) return
      const { permission } = state.get()
      const refused: CommentPermission = {
        agentId: target.id,
        isAuthor: false,
        ...permission,
        permission: 'MUTUAL',
        canComment: false,
        commentsClosed: false,
        reason: apiErrorTextOr(error, ''),
      }
      state.patch({ permission: refused })
      comments?.writer.reply(undefined)
      showToast(permissionDeniedText(refused))
      void loadPermission()
    },

    async changePermission(wanted: Permission) {
      const { permission: before, savingPermission } = state.get()
      if (!before || savingPermission || wanted === before.permission) return
      page.latest('permission')
      state.patch({ savingPermission: true, permission: { ...before, permission: wanted } })
      try {
        const permission = await setCommentPermission(target.id, wanted)
        page.latest('permission')
        state.patch({ permission: { ...before, permission } })
        showToast(permission === 'MUTUAL' ? '已设为仅互相关注的用户可以评论' : '已设为所有人都可以评论')
      } catch (error) {
        state.patch({ permission: before })
        if (!isRefusal(error)) void loadPermission()
        if (!isPhoneBindRequired(error)) tellFailure(error, '设置失败，请稍后再试', showToast)
      } finally {
        state.patch({ savingPermission: false })
      }
    },

    async setClosed(closed: boolean) {
      if (state.get().switching) return
      state.patch({ switching: true })
      const say = (text: string) => showToast(text, { place: 'centre' })
      try {
        const settings = await setCommentsClosed(target.id, closed)
        // earlier requests may still return the old state, so their answers no longer count
        page.latest('settings')
        state.patch({ settings, closedByService: false })
        dropRedPacket()
        say(closingResultMessage(settings, closed))
        if (settings.commentsClosed) comments?.writer.reply(undefined)
        else {
          void comments?.list.reopen()
          void loadRedPacket()
        }
      } catch (error) {
        if (!isRefusal(error)) void loadSettings()
        if (!isFailureTold(error)) say(apiErrorTextOr(error, '网络不太稳定，请稍后再试'))
      } finally {
        state.patch({ switching: false })
      }
    },

    /** Call this when the user has sent or opened a red packet. */
    settleRedPacket(outcome: RedPacketOutcome) {
      if (!outcome) return
      // users who have left meanwhile may be looking at the red packet on another page
      if (outcome === 'changed' || !page.alive) changedRedPacket.set({ agentId: target.id })
      else if (outcome === 'closed') noteClosed()
      else state.patch({ redPacket: outcome })
    },
  }
}

export type CommentSection = ReturnType<typeof createCommentSection>
