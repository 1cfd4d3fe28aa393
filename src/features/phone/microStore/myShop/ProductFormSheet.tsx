/*
 * Shows the sheet in which a product is created or changed. The fields and their faults live in
 * the form made by `createProductForm`; the components read them through `useHolder` and write
 * every change back at once. A submit either names a wrong field, which is then brought into view,
 * or hands the finished draft to `onClose`, which closes the sheet and resolves the promise of
 * `askProduct`. Closing the sheet in another way resolves it without a draft.
 */
import { type CSSProperties, type ReactNode, type Ref, useEffect, useRef, useState } from 'react'
import { useHolder } from '@/core/holders'
import { RestoredNotice } from '@/shared/restoredWork'
import { PrimaryButton, SecondaryButton } from '@/ui/buttons'
import { FormSheet } from '@/ui/form/FormSheet'
import { FormFieldLabel, FormTextField, type FormTextFieldProps } from '@/ui/form/FormTextField'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { showAppSheet } from '@/ui/sheets'
import { ShopCircleButton } from '../pieces/controls'
import { ProductPicture } from '../pieces/ProductPicture'
import { categoryLook, type MicroCategory } from '../records/category'
import look from '../storeLook.module.css'
import styles from './ProductFormSheet.module.css'
import {
  createProductForm,
  type FieldName,
  LONGEST,
  type ProductDraft,
  type ProductForm,
  type ProductOffer,
} from './productForm'

/**
 * The alert role makes screen readers announce the text when it appears, as the fault may come up
 * while the user is already in another field.
 */
const Fault = ({ text }: { text: string | undefined }) =>
  text ? (
    <p className={styles.fault} role="alert">
      {text}
    </p>
  ) : null

/**
 * Takes out `fault`, which the text field doesn't know, and passes on everything else. That
 * includes `ref`, so focusing a wrong field reaches the input itself.
 */
const ProductFormField = ({ fault, ...field }: FormTextFieldProps & { fault: string | undefined }) => (
  <div>
    <FormTextField {...field} invalid={fault !== undefined} />
    <Fault text={fault} />
  </div>
)

interface CategoryPickerProps {
  categories: readonly MicroCategory[]
  /**
   * The code of the chosen category, not its name. If no category has this code, no button appears
   * pressed.
   */
  value: string
  onChange: (code: string) => void
}

const ProductCategoryPicker = ({ categories, value, onChange }: CategoryPickerProps) => (
  <div>
    <FormFieldLabel label="商品分类" />
    <div className={styles.categories}>
      {categories.map((category) => {
        const { icon, accent } = categoryLook(category)
        return (
          <button
            key={category.code}
            type="button"
            aria-pressed={category.code === value}
            style={{ '--tone': accent } as CSSProperties}
            onClick={() => onChange(category.code)}
          >
            <Icon name={icon} size={16} />
            {category.name}
          </button>
        )
      })}
    </div>
  </div>
)

/** Returns a URL for showing a local file. It is released when the file changes or the component is removed. */
function useFileAddress(file: File | undefined): string {
  // Empty during the first render, even with a file, because the URL is only made in the effect
  // afterwards.
  const [address, setAddress] = useState('')
  useEffect(() => {
    // This path creates no URL, so it leaves no cleanup behind.
    if (!file) return setAddress('')
    // An object URL holds on to its file until it is revoked. The constant belongs to this run of
    // the effect, so the cleanup revokes exactly the URL made here and not a later one.
    const own = URL.createObjectURL(file)
    setAddress(own)
    return () => URL.revokeObjectURL(own)
  }, [file])
  return address
}

/**
 * Its `ref` is on the whole block, so that label, picture and hint can be scrolled into view
 * together.
 */
function ProductImageField({ form, ref }: { form: ProductForm; ref: Ref<HTMLDivElement> }) {
  const fields = useHolder(form.state)
  const { picture: fault } = useHolder(form.faults)
  const picked = useFileAddress(fields.picture)
  // The saved picture, or an empty string if there is none or it was removed. With 'old.jpg' saved
  // and a new file chosen, the preview shows the file; the first tap on remove brings back
  // 'old.jpg', and the second leaves nothing.
  const current = form.currentPicture(fields)
  // A new file comes before the saved picture, in the same order as in the preview below. Only
  // when both are missing does the hint say that a picture is required.
  const hint = fields.picture
    ? '保存时上传，3:4 竖图，支持 JPG、PNG、WEBP，最大 8MB'
    : current
      ? '当前图片将继续使用'
      : '必填，请上传清晰的 3:4 竖版商品图'
  return (
    <div ref={ref}>
      <FormFieldLabel label="商品图片" required />
      <div className={styles.frame} data-fault={fault ? '' : undefined}>
        {picked ? <CachedImageView src={picked} eager /> : <ProductPicture src={current} />}
        {(fields.picture || current) && (
          <span className={styles.remove}>
            <ShopCircleButton icon="close" label="移除图片" onTap={form.removePicture} />
          </span>
        )}
      </div>
      <div className={styles.choice}>
        <p data-fault={fault ? '' : undefined}>{hint}</p>
        <SecondaryButton
          label={fields.picture ? '更换' : '选择图片'}
          icon="add_photo_alternate"
          height={40}
          expand={false}
          onTap={() => void form.choosePicture()}
        />
      </div>
    </div>
  )
}

interface ProductFormSheetProps {
  offer: ProductOffer
  /**
   * Called without a draft when the user leaves without submitting.
   */
  onClose: (draft?: ProductDraft) => void
}

function ProductFormSheet({ offer, onClose }: ProductFormSheetProps): ReactNode {
  // The initializer runs once per opening, so typing doesn't replace the form. For the same reason
  // a different `offer` or `onClose` in a later render would have no effect on it.
  const [form] = useState(() => createProductForm(offer, onClose))
  const fields = useHolder(form.state)
  const faults = useHolder(form.faults)
  // Where to go for each field with a fault. The picture block isn't an input, so it registers an
  // object whose `focus` scrolls it to the middle of the sheet.
  const places = useRef<Partial<Record<FieldName, { focus(): void } | null>>>({})
  // Returns a new callback at each render, so React first clears the entry with null and then sets
  // it again in the same commit. The entries are kept in a ref because changing them must not
  // cause another render.
  const placeOf = (name: FieldName) => (field: { focus(): void } | null) => {
    places.current[name] = field
  }
  const submit = () => {
    // Undefined if nothing is wrong; the form has then already passed on the draft.
    const wrong = form.submit()
    // the field may be out of view
    if (wrong) places.current[wrong]?.focus()
  }
  // Price and stock remain text while they are edited and become numbers only in the draft:
  // '1000000000' turns into 1e9, and an empty stock into null, which means unlimited. Leaving a
  // field checks that field alone, while submitting checks them all.
  return (
    <div className={`${look.store} ${look.sheet}`}>
      <FormSheet
        fills
        title={offer.product ? '编辑商品' : '发布商品'}
        onClose={() => onClose()}
        testId="micro-product-form"
        footer={
          <PrimaryButton label={offer.product ? '保存修改' : '发布商品'} onTap={submit} testId="micro-product-save" />
        }
      >
        <RestoredNotice restored={offer.kept.restored} />
        <ProductFormField
          label="商品名称"
          hint="最多80字"
          required
          maxLength={LONGEST.name}
          value={fields.name}
          onChange={(name) => form.write({ name })}
          onBlur={() => form.leave('name')}
          fault={faults.name}
          ref={placeOf('name')}
          testId="micro-product-name"
        />
        <ProductCategoryPicker
          categories={offer.categories}
          value={fields.categoryCode}
          onChange={(categoryCode) => form.write({ categoryCode })}
        />
        <ProductFormField
          label="商品介绍"
          hint="买家购买前可见"
          required
          minLines={3}
          maxLength={LONGEST.description}
          value={fields.description}
          onChange={(description) => form.write({ description })}
          onBlur={() => form.leave('description')}
          fault={faults.description}
          ref={placeOf('description')}
          testId="micro-product-description"
        />
        <ProductFormField
          label="商品内容"
          hint="仅购买成功后向买家展示"
          required
          minLines={5}
          maxLength={LONGEST.deliveryContent}
          value={fields.deliveryContent}
          onChange={(deliveryContent) => form.write({ deliveryContent })}
          onBlur={() => form.leave('deliveryContent')}
          fault={faults.deliveryContent}
          ref={placeOf('deliveryContent')}
          testId="micro-product-content"
        />
        <div className={styles.numbers}>
          <ProductFormField
            label="价格"
            hint="虚拟币"
            required
            inputMode="numeric"
            value={fields.price}
            onChange={(price) => form.write({ price })}
            onBlur={() => form.leave('price')}
            fault={faults.price}
            ref={placeOf('price')}
            testId="micro-product-price"
          />
          <ProductFormField
            label="库存"
            hint="留空不限量"
            inputMode="numeric"
            value={fields.stock}
            onChange={(stock) => form.write({ stock })}
            onBlur={() => form.leave('stock')}
            fault={faults.stock}
            ref={placeOf('stock')}
            testId="micro-product-stock"
          />
        </div>
        <ProductImageField
          form={form}
          ref={(field) => placeOf('picture')(field && { focus: () => field.scrollIntoView({ block: 'center' }) })}
        />
      </FormSheet>
    </div>
  )
}

/**
 * `close` serves as the form's callback for the finished draft and as the way to leave, so the
 * promise settles in both cases.
 */
export const askProduct = (offer: ProductOffer): Promise<ProductDraft | undefined> =>
  showAppSheet<ProductDraft>(({ close }) => <ProductFormSheet offer={offer} onClose={close} />)
