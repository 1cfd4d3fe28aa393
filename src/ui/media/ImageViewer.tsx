import useEmblaCarousel from 'embla-carousel-react'
import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react'
import type { Overlay } from '@/core/router'
import { Icon } from '../Icon'
import { Spinner } from '../Spinner'
import { CachedImageView } from './CachedImageView'
import { FullScreenLayer } from './FullScreenLayer'
import styles from './ImageViewer.module.css'
import type { ImageViewerOptions } from './openImageViewer'
import { followPinch, type ZoomLimits } from './pinchZoom'

interface ImageViewerProps extends ImageViewerOptions {
  overlay: Overlay<void>
  urls: readonly string[]
  first: number
}

const ONE_TO_FOUR: ZoomLimits = { min: 1, max: 4 }

export function ImageViewer(props: ImageViewerProps) {
  const { overlay, urls, first, zoom = ONE_TO_FOUR, background = '#08070c', position = 'chip' } = props
  const { frame, missing, closesOnTap } = props
  const { close } = overlay
  const [index, setIndex] = useState(first)
  const isZoomed = useRef(false)
  const noteZoom = useCallback((zoomed: boolean) => {
    isZoomed.current = zoomed
  }, [])
  const [strip, pager] = useEmblaCarousel({
    startIndex: first,
    duration: 20,
    // in a zoomed picture dragging moves the picture
    watchDrag: () => !isZoomed.current,
  })

  useEffect(() => {
    if (!pager) return
    const follow = () => setIndex(pager.selectedScrollSnap())
    pager.on('select', follow)
    return () => {
      pager.off('select', follow)
    }
  }, [pager])

  const count = `${index + 1} / ${urls.length}`
  return (
    <FullScreenLayer overlay={overlay} label="查看图片" background={background}>
      <div ref={strip} className={styles.strip}>
        <div className={styles.pages}>
          {urls.map((url, i) => (
            <ZoomablePicture
              // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes, and may hold a picture twice
              key={i}
              url={url}
              isNear={Math.abs(i - index) <= 1}
              isCurrent={i === index}
              zoom={zoom}
              onZoom={noteZoom}
              onTap={closesOnTap ? close : undefined}
              missing={missing?.(i)}
            />
          ))}
        </div>
      </div>
      {frame ? (
        frame(index, close)
      ) : (
        <div className={styles.frame}>
          {position === 'title' && <span className={styles.title}>{`${index + 1}/${urls.length}`}</span>}
          <button type="button" className={styles.close} title="关闭" aria-label="关闭" onClick={() => close()}>
            <Icon name="close" size={22} />
          </button>
          {position === 'chip' && urls.length > 1 && <span className={styles.chip}>{count}</span>}
        </div>
      )}
    </FullScreenLayer>
  )
}

interface ZoomablePictureProps {
  url: string
  isNear: boolean
  isCurrent: boolean
  zoom: ZoomLimits
  onZoom: (zoomed: boolean) => void
  onTap: (() => void) | undefined
  missing: ReactNode
}

function ZoomablePicture({ url, isNear, isCurrent, zoom, onZoom, onTap, missing }: ZoomablePictureProps) {
  const area = useRef<HTMLDivElement>(null)
  const content = useRef<HTMLDivElement>(null)

  useEffect(() => {
    if (!area.current || !content.current || !isCurrent) return
    const pinch = followPinch(area.current, content.current, zoom, onZoom, onTap)
    return () => {
      pinch.reset()
      pinch.stop()
    }
  }, [isCurrent, zoom, onZoom, onTap])

  return (
    <div ref={area} className={styles.page}>
      <div ref={content} className={styles.picture}>
        {isNear && (
          <CachedImageView
            src={url}
            fit="contain"
            eager
            placeholder={
              <span className={styles.middle}>
                <Spinner size={28} />
              </span>
            }
            errorView={
              <span className={styles.middle}>
                {missing ?? <Icon name="broken_image" size={42} color="#8a8693" label="图片加载失败" />}
              </span>
            }
          />
        )}
      </div>
    </div>
  )
}
