import { type UIEvent, useState } from 'react'
import { Tappable } from '@/ui/buttons'
import { openImageViewer } from '@/ui/media/openImageViewer'
import { ProductPicture, pictureUrl } from '../pieces/ProductPicture'
import { galleryPictures, isSoldOut, type MicroProduct } from '../records/product'
import styles from './Gallery.module.css'

/** All pictures of a product. The user swipes through them and taps one to enlarge it. */
export function Gallery({ product }: { product: MicroProduct }) {
  const [shown, setShown] = useState(0)
  const pictures = galleryPictures(product)
  const follow = ({ currentTarget: { scrollLeft, clientWidth } }: UIEvent) =>
    setShown(Math.round(scrollLeft / Math.max(1, clientWidth)))
  const open = (index: number) => {
    const urls = pictures.map(pictureUrl)
    void openImageViewer(urls, index, { zoom: { min: 1, max: 4 }, background: 'rgb(0 0 0 / 87%)' })
  }
  return (
    <div className={styles.gallery} data-testid="micro-product-pictures">
      <div className={styles.pager} onScroll={follow}>
        {pictures.map((url, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the same picture may come twice
          <Tappable key={index} className={styles.page} label={`图片 ${index + 1}`} onTap={() => open(index)}>
            <ProductPicture src={url} eager={index === 0} grows={index === 0} />
          </Tappable>
        ))}
        {pictures.length === 0 && <ProductPicture src="" />}
      </div>
      {pictures.length > 1 && (
        <div className={styles.dots} aria-hidden>
          {pictures.map((_, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: dots are places
            <i key={index} data-current={index === shown || undefined} />
          ))}
        </div>
      )}
      {isSoldOut(product) && <strong className={styles.gone}>已售罄</strong>}
    </div>
  )
}
