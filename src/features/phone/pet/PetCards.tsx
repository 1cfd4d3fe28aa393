/*
 * Draws the text and number parts of the pet's home. They keep no state and load nothing: the
 * caller passes the current pet, and a tap goes back through a callback. Only the level bar
 * computes something, by way of `levelShare`.
 */
import { ActionButton } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import styles from './PetCards.module.css'
import { levelShare, type Pet } from './petState'

interface PetProps {
  pet: Pet
}

export function HomeLine({ pet: { agentName, avatarUrl } }: PetProps) {
  // Handed to the avatar image as its `errorView`.
  const paw = (
    <span className={styles.paw}>
      <Icon name="pets" size={17} />
    </span>
  )
  return (
    <div className={styles.home}>
      <CachedImageView
        src={avatarUrl ?? ''}
        variant="thumb"
        width={27}
        height={27}
        style={{ borderRadius: '50%' }}
        errorView={paw}
      />
      <span>你和{agentName}的小家</span>
    </div>
  )
}

/**
 * The caller owns the renaming. This row reports the tap and shows the spinner for as long as
 * `isBusy` is set.
 */
export const NameRow = ({ pet, isBusy, onRename }: PetProps & { isBusy: boolean; onRename: () => void }) => (
  <div className={styles.name}>
    <h2>{pet.name}</h2>
    <ActionButton label="给它取个名字" busy={isBusy} spinnerSize={15} onTap={onRename} testId="pet-rename">
      <Icon name="edit" size={18} />
    </ActionButton>
  </div>
)

/**
 * Shows two separate pairs: today's gain against the daily limit, and the progress within the
 * level. With 20 of 80 the bar is 25% wide. With 90 of 80 it stops at 100%, while the small text
 * still prints 90/80.
 */
export const GrowthPanel = ({ pet }: PetProps) => (
  <section className={styles.growth}>
    <div>
      <b>
        Lv.{pet.level} {pet.stage}
      </b>
      <span>
        今日成长 {pet.dailyExperience}/{pet.dailyLimit}
      </span>
    </div>
    <span className={styles.track}>
      <span style={{ width: `${levelShare(pet) * 100}%` }} />
    </span>
    <small>
      {pet.levelExperience}/{pet.nextLevelExperience}
    </small>
  </section>
)

interface StatProps {
  icon: IconName
  color: string
  value: number
  label: string
}

const Stat = ({ icon, color, value, label }: StatProps) => (
  <div>
    <Icon name={icon} size={22} color={color} />
    <b>{value}</b>
    <span>{label}</span>
  </div>
)

/**
 * The values are printed as they are, with no maximum and no rounding.
 */
export const StatsCard = ({ pet }: PetProps) => (
  <section className={styles.stats}>
    <Stat icon="favorite" color="#ff7f76" value={pet.mood} label="心情" />
    <Stat icon="restaurant" color="#f2b84b" value={pet.fullness} label="饱腹" />
    <Stat icon="water_drop" color="#5b8def" value={pet.cleanliness} label="洁净" />
    <Stat icon="bolt" color="#2daa9b" value={pet.vitality} label="活力" />
  </section>
)
