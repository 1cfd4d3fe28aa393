import 'react-easy-crop/react-easy-crop.css'
import { useState } from 'react'
import Cropper from 'react-easy-crop'
import type { Overlay } from '@/core/router'
import { TextButton } from '../buttons'
import type { CropOptions, CropRatio } from './cropImage'
import type { Area } from './encodePicture'
import { FullScreenLayer } from './FullScreenLayer'
import styles from './ImageCropper.module.css'

interface ImageCropperProps extends CropOptions {
  overlay: Overlay<Area>
  address: string
  ownRatio: number
}

const RATIO_LABELS = new Map<CropRatio, string>([
  ['own', '原始比例'],
  [1, '正方形'],
  [4 / 3, '4:3'],
  [16 / 9, '16:9'],
])

export function ImageCropper({ overlay, address, ownRatio, title, ratios, round }: ImageCropperProps) {
  const [position, setPosition] = useState({ x: 0, y: 0 })
  const [zoom, setZoom] = useState(1)
  const [ratio, setRatio] = useState(ratios[0])
  const [area, setArea] = useState<Area>()

  return (
    <FullScreenLayer overlay={overlay} label={title} background="#000">
      <div className={styles.page}>
        <h1 className={styles.title}>{title}</h1>
        <div className={styles.stage}>
          <Cropper
            image={address}
            crop={position}
            zoom={zoom}
            maxZoom={5}
            aspect={ratio === 'own' ? ownRatio : ratio}
            cropShape={round ? 'round' : 'rect'}
            showGrid={!round}
            disableAutomaticStylesInjection
            onCropChange={setPosition}
            onZoomChange={setZoom}
            onCropAreaChange={(_, pixels) => setArea(pixels)}
          />
        </div>
        {ratios.length > 1 && (
          <div className={styles.ratios}>
            {ratios.map((one) => (
              <button
                key={one}
                type="button"
                aria-pressed={one === ratio}
                className={styles.ratio}
                onClick={() => setRatio(one)}
              >
                {RATIO_LABELS.get(one)}
              </button>
            ))}
          </div>
        )}
        <div className={styles.actions}>
          <TextButton label="取消" color="#fff" onTap={() => overlay.close()} />
          <TextButton label="完成" onTap={area && (() => overlay.close(area))} />
        </div>
      </div>
    </FullScreenLayer>
  )
}
