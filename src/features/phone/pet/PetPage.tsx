/*
 * Shows one of four views, chosen from the loaded pet: its home, the adoption offer, a loading
 * picture or an error with a retry. The parts act through one `SharedPet` and read their results
 * back from its two holders, `pet` for the data and `state` for running actions and the speech
 * bubble. Adoption therefore needs no navigation: once the held pet is adopted, the home replaces
 * the offer.
 */
import { apiErrorTextOr } from '@/core/api'
import { useHolder, useLoaded } from '@/core/holders'
import { type ScreenProps, usePageHolder } from '@/core/router'
import { ActionButton, IconButton } from '@/ui/buttons'
import { CrossFade } from '@/ui/CrossFade'
import { PetRoomPainter } from '@/ui/decorations/scenes'
import { Icon } from '@/ui/Icon'
import { isPhoneNight } from '@/ui/look'
import { PageFrame } from '@/ui/PageFrame'
import { Spinner } from '@/ui/Spinner'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { LoadErrorView } from '@/ui/states'
import { CareBar } from './CareBar'
import { showGrowthArchive } from './GrowthArchiveSheet'
import { GrowthPanel, HomeLine, NameRow, StatsCard } from './PetCards'
import { PetFigure } from './PetFigure'
import styles from './PetPage.module.css'
import type { Pet } from './petState'
import { createSharedPet, type SharedPet } from './sharedPet'
import { openWardrobe } from './WardrobeSheet'

/** The pet that the user and an agent look after together. */
export default function PetPage({ agentId = '' }: ScreenProps<'/dezIVPet'>) {
  // This one object goes to the care bar, the wardrobe and both views, so they all work on the
  // same pet.
  const shared = usePageHolder((page) => createSharedPet(page, agentId))
  // A present pet wins over `loading` and `error`. The spinner and the error view are reached only
  // when there is no pet to show.
  const { value: pet, error, loading } = useLoaded(shared.pet)
  // False while there is no pet as well as before adoption. TypeScript also narrows `pet` through
  // this constant, which lets the archive button pass it on without another check.
  const isHome = pet?.adopted === true
  // Before adoption the two header buttons stay in place without a tap handler, while the care bar
  // is left out. The archive gets the pet as it is now, the wardrobe gets `shared` because it
  // changes the pet.
  return (
    <div className={styles.page}>
      <PetRoomPainter isDark={isPhoneNight()} />
      <PageFrame
        title="共同养宠"
        className={styles.frame}
        fixed
        actions={
          <>
            <IconButton
              icon="menu_book"
              size={21}
              label="成长档案"
              onTap={isHome ? () => showGrowthArchive(pet) : undefined}
            />
            <IconButton
              icon="checkroom"
              size={21}
              label="装扮"
              onTap={isHome ? () => openWardrobe(shared) : undefined}
            />
          </>
        }
        footer={isHome && <CareBar shared={shared} />}
        testId="pet-page"
      >
        {pet ? (
          pet.adopted ? (
            <Home pet={pet} shared={shared} />
          ) : (
            <Adoption pet={pet} shared={shared} />
          )
        ) : loading ? (
          <div className={styles.loading}>
            <PetFigure />
            <Spinner size={28} color="#2daa9b" />
          </div>
        ) : (
          <div className={styles.failed}>
            <LoadErrorView message={apiErrorTextOr(error, '共同宠物加载失败')} onRetry={() => void shared.refresh()} />
          </div>
        )}
      </PageFrame>
    </div>
  )
}

/**
 * `shared.refresh` is handed over as a bare function, so it must work without `this`. The element
 * with the `status` role stays mounted while bubbles come and go, which gives screen readers a
 * lasting live region to announce from.
 */
function Home({ pet, shared }: { pet: Pet; shared: SharedPet }) {
  const { bubble, hops, renaming } = useHolder(shared.state)
  return (
    <ScrollArea className={styles.home} onRefresh={shared.refresh}>
      <HomeLine pet={pet} />
      <div className={styles.stage}>
        <PetFigure pet={pet} hops={hops} />
        <div className={styles.speech} role="status">
          <CrossFade name={bubble ?? ''} ms={240}>
            {bubble && (
              <p className={styles.bubble} data-testid="pet-bubble">
                {bubble}
              </p>
            )}
          </CrossFade>
        </div>
      </div>
      <NameRow pet={pet} isBusy={renaming} onRename={() => void shared.rename()} />
      <GrowthPanel pet={pet} />
      <StatsCard pet={pet} />
    </ScrollArea>
  )
}

/**
 * The figure is drawn without a pet here, so it wears nothing. While the adoption runs, the button
 * loses its handler, which keeps a second tap from starting another one.
 */
function Adoption({ pet, shared }: { pet: Pet; shared: SharedPet }) {
  const isAdopting = useHolder(shared.state, ({ adopting }) => adopting)
  // Serves as both the button's label and its visible text, so the two can't drift apart.
  const adoptLabel = isAdopting ? '正在接它回家' : '一起领养糯团'
  return (
    <ScrollArea className={styles.adoption}>
      <div className={styles.waiting}>
        <PetFigure />
      </div>
      <h2>你和{pet.agentName}的新成员</h2>
      <p>糯团正在等你们一起把它接回家</p>
      <ActionButton
        label={adoptLabel}
        className={styles.adopt}
        onTap={isAdopting ? undefined : () => void shared.adopt()}
        testId="pet-adopt"
      >
        {isAdopting ? <Spinner size={18} color="var(--on-accent)" /> : <Icon name="favorite" size={18} />}
        {adoptLabel}
      </ActionButton>
    </ScrollArea>
  )
}
