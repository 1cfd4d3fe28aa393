import { useHolder } from '@/core/holders'
import { IconButton, Tappable, TextButton } from '@/ui/buttons'
import { FormTextField } from '@/ui/form/FormTextField'
import styles from './DescriptionFields.module.css'
import { type ImageCreation, STYLES, samplesOf } from './imageCreation'

interface FieldProps {
  creation: ImageCreation
  /** Nothing can be changed while a picture is being drawn. */
  isLocked: boolean
}

export function DescriptionField({ creation, isLocked }: FieldProps) {
  const { description } = useHolder(creation.form)
  return (
    <section className={styles.field}>
      <h3 className={styles.caption}>形象描述</h3>
      <FormTextField
        value={description}
        onChange={creation.describe}
        hint="例如：银白短发，琥珀色眼睛，黑色风衣，半身肖像，电影光影"
        minLines={3}
        maxLines={6}
        disabled={isLocked}
        testId="image_prompt_field"
      />
      {description && !isLocked && (
        <span className={styles.clear}>
          <IconButton icon="cancel" size={18} label="清空描述" onTap={creation.clearDescription} />
        </span>
      )}
    </section>
  )
}

export function StyleChips({ creation, isLocked }: FieldProps) {
  const { style: chosen } = useHolder(creation.form)
  return (
    <section>
      <h3 className={styles.caption}>画风</h3>
      <fieldset className={styles.chips} aria-label="画风" disabled={isLocked}>
        {STYLES.map((style) => (
          <button
            key={style}
            type="button"
            className={styles.chip}
            aria-pressed={style === chosen}
            data-testid={`image_style_${style}`}
            onClick={() => creation.chooseStyle(style)}
          >
            {style}
          </button>
        ))}
      </fieldset>
    </section>
  )
}

export function SampleCards({ creation, isLocked }: FieldProps) {
  const { batch } = useHolder(creation.form)
  return (
    <section>
      <h3 className={styles.caption}>
        没灵感？点一个试试
        <TextButton icon="refresh" label="换一批" onTap={creation.showMoreSamples} />
      </h3>
      <div className={styles.samples}>
        {samplesOf(batch).map((sample) => (
          <Tappable
            key={sample}
            className={styles.sample}
            onTap={isLocked ? undefined : () => creation.takeSample(sample)}
          >
            <span>{sample}</span>
          </Tappable>
        ))}
      </div>
    </section>
  )
}
