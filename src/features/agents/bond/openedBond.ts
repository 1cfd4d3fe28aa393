/*
 * Holds what an opened bond page needs: the bond, its two pictures and whether sharing is in
 * progress. Loading starts on creation, and each load of the bond also starts loading its
 * pictures, which arrive on their own later. Sharing paints the card from what these holders
 * contain at that moment.
 */
import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { loadPicture, makePictureFile, shareOrSave } from '@/shared/posters/posterFile'
import { tellFailure } from '@/ui/feedback'
import { fetchAgentBond } from './api'
import { BOND_CARD, type BondCardInputs, BondCardPainter } from './BondCardPainter'

type BondPictures = Pick<BondCardInputs, 'avatar' | 'background'>

export function createOpenedBond(page: Pick<Page, 'alive'>, agentId: string) {
  /** The pictures are loaded in advance, because browsers only allow sharing shortly after a tap. */
  const pictures = stateHolder<BondPictures>({ avatar: undefined, background: undefined })
  const sharing = stateHolder(false)
  const bond = asyncHolder(async () => {
    const found = await fetchAgentBond(agentId)
    // The pictures aren't awaited, so the bond can be shown before them. One that arrives after
    // the page is gone is ignored.
    void loadPicture(found.avatarUrl).then((avatar) => page.alive && pictures.patch({ avatar }))
    void loadPicture(found.backgroundUrl).then((background) => page.alive && pictures.patch({ background }))
    return found
  })
  void bond.refresh()
  return {
    bond,
    pictures: pictures as Watchable<BondPictures>,
    sharing: sharing as Watchable<boolean>,
    async share() {
      const { value } = bond.state.get()
      if (!value || sharing.get()) return
      sharing.set(true)
      try {
        // The shared picture shows the finished card with a still halo. Pictures that haven't
        // arrived are left out.
        const inputs = { bond: value, ...pictures.get(), entrance: 1, hasHalo: true }
        const file = await makePictureFile(BondCardPainter, BOND_CARD, inputs, `bond_${Date.now()}`)
        await shareOrSave(file, `我和${value.agentName || 'ta'}的羁绊`)
      } catch (error) {
        console.debug('分享失败：', error)
        tellFailure(error, '分享失败，请稍后重试')
      }
      sharing.set(false)
    },
  }
}
