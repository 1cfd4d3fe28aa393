/*
 * Holds the state and actions of the dates home page, without any drawing. Two holders load
 * independently: `home` with places, friends and sessions, and `lobby` with the offer, weather and
 * settings. Inviting and accepting both end in `openDate`, which reloads both holders afterwards.
 * Since actions wait for dialogs and requests, they check `page.alive` before they navigate.
 */
import { poller } from '@/core/appLife'
import { asyncHolder, derivedHolder, holderFamily, type StateHolder, stateHolder, type Watchable } from '@/core/holders'
import { type Page, router } from '@/core/router'
import { offerFriends } from '@/shared/findFriends'
import { changeSurely, createRepeatable, isRefusal, setSurely } from '@/shared/outbox'
import { unsavedTexts } from '@/shared/unsavedTexts'
import { tellFailure } from '@/ui/feedback'
import * as api from '../api'
import { type InvitationChoice, type InvitationPlan, notePlace } from '../invite/invitation'
import type { DateFriend, DateLocation, DateSettings } from '../records/home'
import { type DateSession, isDateAwaited } from '../records/session'
import { sayAtCentre } from '../say'

export type DatesTab = 'map' | 'trips' | 'memories'

export interface InvitationInputs {
  readonly location: DateLocation
  readonly friends: readonly DateFriend[]
  readonly maxTurns: number
  /** True when the lobby is loaded. Only then can a time be booked. */
  readonly canBook: Watchable<boolean>
  /** Kept until the invitation is sent, also if the sheet is closed. */
  readonly plan: StateHolder<InvitationPlan>
}

interface HomeDialogs {
  /**
   * Resolves with undefined if the user closes the sheet without sending.
   */
  askInvitation(inputs: InvitationInputs): Promise<InvitationChoice | undefined>
  /** Shows that the invitation is being sent. Returns a function that closes this. */
  showSending(location: DateLocation, friend: DateFriend): () => void
  askSettings(now: DateSettings): Promise<DateSettings | undefined>
}

export function createDatesHome(page: Pick<Page, 'alive' | 'onClose' | 'isCurrent'>, dialogs: HomeDialogs) {
  const home = asyncHolder(api.loadDateHome)
  const lobby = asyncHolder(api.loadDateLobby)
  // Looks only at whether a value exists, so a lobby that fails to refresh but still has its value
  // keeps booking possible.
  const canBook = derivedHolder(() => lobby.state.get().value !== undefined, [lobby.state])
  const tab = stateHolder<DatesTab>('map')
  const isAnswering = stateHolder(false)
  // One plan for each location code, so choices made for the café don't show up for the cinema.
  const plans = holderFamily((_locationCode: string) => stateHolder<InvitationPlan>({}))
  const invitations = createRepeatable<DateSession>()
  const answers = createRepeatable<DateSession | undefined>()

  const reload = async () => void (await Promise.all([home.refresh(), lobby.refresh()]))

  async function openDate(sessionId: string) {
    await router.push('/simDateSession', { sessionId })
    if (page.alive) void reload()
  }
  // users also wait here for an answer or a scene, and the map shows the state of their date
  const looks = poller(page, { every: 5000, followApp: true, when: page.isCurrent, tick: home.renewQuietly })
  // Polls only while the active session is one that `isDateAwaited` accepts. Each new home value
  // decides again, so polling ends by itself when the date moves on or disappears.
  home.state.watch(({ value }) => {
    if (value?.activeSession && isDateAwaited(value.activeSession)) looks.start()
    else looks.stop()
  })

  // Removes the answered offer from the local value, so the card goes away without waiting for a
  // reload.
  const dropOffer = () => {
    const { value } = lobby.state.get()
    if (value) lobby.set({ ...value, pendingOffer: undefined })
  }

  // Resolves with just an id, because the date may come from the invitation request or, after an
  // unclear failure, from the reloaded home data. A refusal is a definite answer and is thrown
  // without that check.
  async function send(location: DateLocation, choice: InvitationChoice): Promise<{ readonly id: string }> {
    const { friend, note, scheduledFor } = choice
    const invitation = { agentId: friend.id, locationCode: location.code, note, scheduledFor }
    const closeSending = dialogs.showSending(location, friend)
    try {
      // The key is the whole invitation, so a changed friend, note or time counts as a different
      // request. The `await` matters: without it a rejection would bypass the catch block, and the
      // sending card would close at once.
      return await invitations.run(JSON.stringify(invitation), (requestId) =>
        setSurely(() => api.inviteOnDate(invitation, requestId)),
      )
    } catch (error) {
      // there can only be one active date, so this request must have created it
      const active = isRefusal(error) ? undefined : (await api.loadDateHome().catch(() => undefined))?.activeSession
      if (active) return active
      throw error
    } finally {
      closeSending()
    }
  }

  void reload()
  return {
    home,
    lobby,
    tab,
    isAnswering: isAnswering as Watchable<boolean>,
    reload,
    openDate,

    async invite(location: DateLocation) {
      const { value } = home.state.get()
      if (!value) return
      // With a date under way, tapping any place leads to that date instead of a new invitation.
      if (value.activeSession) return openDate(value.activeSession.id)
      const { friends, maxTurns } = value
      if (friends.length === 0) {
        await offerFriends('先在澜汀微聊中与一位智能体建立连接')
        // Loads the friends again, as the user may have connected with someone. The sheet doesn't
        // open by itself; the next tap on a place starts over.
        if (page.alive) await home.refresh()
        return
      }
      // it may have failed to load
      void lobby.ensure()
      const plan = plans.of(location.code)
      // After a failed sending the sheet opens again with the same plan and note. The loop ends on
      // success, when the user closes the sheet, when the page is gone, or when a date has become
      // active.
      while (page.alive) {
        const choice = await dialogs.askInvitation({ location, friends, maxTurns, canBook, plan })
        if (!choice || !page.alive) return
        try {
          const { id } = await send(location, choice)
          // Plan and note are dropped only after success, and before the check for the page, so
          // they are also cleared if the user has left meanwhile.
          unsavedTexts.drop(notePlace(location))
          plans.drop(location.code)
          if (page.alive) return await openDate(id)
        } catch (error) {
          tellFailure(error, '邀请发送失败，请稍后重试', sayAtCentre)
          // there may be an active date by now, and then no invitation is possible
          if (isRefusal(error)) await home.refresh()
          if (home.state.get().value?.activeSession) return
        }
      }
    },

    async answerOffer(isAccepted: boolean) {
      const offer = lobby.state.get().value?.pendingOffer
      // Ignores a second tap while the first answer is still being sent.
      if (!offer || isAnswering.get()) return
      isAnswering.set(true)
      try {
        // The key contains the answer, so accepting an offer after a failed decline isn't taken
        // for a repetition of the decline.
        const date = await answers.run(`${offer.id} ${isAccepted}`, (requestId) =>
          setSurely<DateSession | undefined>(async () => {
            if (isAccepted) return api.acceptDateOffer(offer.id, requestId)
            await api.declineDateOffer(offer.id, requestId)
            return undefined
          }),
        )
        if (!page.alive) return
        // Must come before `openDate`, which waits for the navigation; the answered offer would
        // otherwise remain in the lobby meanwhile.
        dropOffer()
        if (date) await openDate(date.id)
      } catch (error) {
        tellFailure(error, isAccepted ? '接受邀约失败' : '拒绝邀约失败', sayAtCentre)
        // the offer may have expired, or was answered by an earlier try or on another device
        void reload()
      } finally {
        isAnswering.set(false)
      }
    },

    async editSettings() {
      const { value } = lobby.state.get()
      if (!value) {
        void lobby.ensure()
        return sayAtCentre('赴约设置正在初始化')
      }
      const wanted = await dialogs.askSettings(value.settings)
      if (!wanted || wanted.isProactive === value.settings.isProactive) return
      try {
        // The second function reads the stored settings back. It returns them if they match the
        // wish, which shows that the change took effect, and false otherwise.
        const settings = await changeSurely(
          () => api.saveDateSettings(wanted),
          async () => {
            const { settings: now } = await api.loadDateLobby()
            return now.isProactive === wanted.isProactive && now
          },
        )
        // Merges into the current lobby value, since the one read before the dialog opened may be
        // outdated by now. That older value serves only if there is no current one.
        lobby.set((now) => ({ ...(now ?? value), settings }))
        sayAtCentre(settings.isProactive ? '已开启智能体主动邀约' : '已关闭智能体主动邀约')
      } catch (error) {
        tellFailure(error, '赴约设置保存失败', sayAtCentre)
      }
    },
  }
}
