import { useLayoutEffect, useRef } from 'react'
import { useHolder } from '@/core/holders'
import { isModelAvailable } from '@/shared/models'
import { IconButton, TextButton } from '@/ui/buttons'
import { Spinner } from '@/ui/Spinner'
import { chatModels, chatModelsStatus, pickModel, refreshChatModels, selectedModelId } from '../../chatModels'
import { ModelRow } from '../ModelRow'
import styles from './ModelStatusList.module.css'

/** Lets the user select one of the available models. If a refresh fails, the old list stays. */
export function ModelStatusList({ longMemoryOn }: { longMemoryOn: boolean }) {
  const models = useHolder(chatModels).filter(isModelAvailable)
  const status = useHolder(chatModelsStatus)
  const selected = useHolder(selectedModelId)
  const list = useRef<HTMLDivElement>(null)
  const hasModels = models.length > 0
  // long memory makes the rows higher, which would move the selected one out of view
  // biome-ignore lint/correctness/useExhaustiveDependencies: the row's position depends on both
  useLayoutEffect(() => {
    const box = list.current
    const row = box?.querySelector<HTMLElement>('[data-selected]')
    if (box && row) box.scrollTop = row.offsetTop - (box.clientHeight - row.offsetHeight) / 2
  }, [hasModels, longMemoryOn])
  const refresh = () => void refreshChatModels()
  if (!hasModels)
    return (
      <div className={`${styles.box} ${styles.state}`}>
        {status === 'loading' ? (
          <Spinner size={20} />
        ) : (
          <>
            {status === 'error' ? '模型状态刷新失败' : '当前暂无启用模型'}
            <TextButton label="重新获取" onTap={refresh} />
          </>
        )}
      </div>
    )
  return (
    <>
      {status === 'error' && (
        <div className={styles.stale} role="alert">
          状态刷新失败，暂时保留上次可用列表
          <IconButton icon="refresh" size={18} label="重新获取模型状态" color="var(--accent-light)" onTap={refresh} />
        </div>
      )}
      <div ref={list} className={`${styles.box} ${styles.list}`} data-testid="chat-model-list">
        {models.map((model) => (
          <ModelRow
            key={model.id}
            model={model}
            selected={model.id === selected}
            longMemoryOn={longMemoryOn}
            onTap={pickModel}
          />
        ))}
      </div>
    </>
  )
}
