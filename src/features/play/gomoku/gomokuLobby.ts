import { stateHolder, type Watchable } from '@/core/holders'
import { type Page, router } from '@/core/router'
import { changeSurely } from '@/shared/outbox'
import { showGameNotice, tellFailure } from '@/ui/feedback'
import { createGameLobby, type GameLobby } from '../games'
import { fetchGomokuHome, inviteGomokuAgent } from './api'
import { findOpenMatch, type GomokuHome } from './gomokuHome'

export interface GomokuLobby extends GameLobby<GomokuHome> {
  /** The id of the agent who is being invited. */
  readonly invited: Watchable<string | undefined>
  openMatch(id: string): Promise<void>
  /** Continues the open match with this friend, or invites them to a new one. */
  play(agentId: string): Promise<void>
}

const showMatch = (matchId: string) => router.push('/simGomokuMatch', { matchId })

export function createGomokuLobby(page: Pick<Page, 'alive'>, show: (id: string) => Promise<unknown> = showMatch) {
  const lobby = createGameLobby(page, fetchGomokuHome)
  const invited = stateHolder<string | undefined>(undefined)
  const openMatch = (id: string) => lobby.visit(() => show(id))

  /** If the last load has failed, the lobby may not contain an open match, so it is loaded again first. */
  async function findOrInvite(agentId: string): Promise<string> {
    if (lobby.home.state.get().error !== undefined) await lobby.home.refresh()
    const { value } = lobby.home.state.get()
    return (value && findOpenMatch(value, agentId)?.id) ?? invite(agentId)
  }

  async function invite(agentId: string): Promise<string> {
    const { id } = await changeSurely(
      () => inviteGomokuAgent(agentId),
      // don't repeat an invitation that has arrived, which would create a second match
      async () => findOpenMatch(await fetchGomokuHome(), agentId),
    )
    return id
  }

  const self: GomokuLobby = {
    ...lobby,
    invited,
    openMatch,
    async play(agentId) {
      const { value } = lobby.home.state.get()
      const open = value && findOpenMatch(value, agentId)
      if (open) return openMatch(open.id)
      if (invited.get()) return
      invited.set(agentId)
      try {
        const id = await findOrInvite(agentId)
        if (page.alive) await openMatch(id)
      } catch (error) {
        tellFailure(error, '邀请发送失败，请稍后再试', (text) => showGameNotice(text, 'error'))
        // the invitation may have arrived although the request failed
        if (page.alive) await lobby.home.refresh()
      } finally {
        invited.set(undefined)
      }
    },
  }
  return self
}
