import { asyncHolder, useLoaded } from '@/core/holders'
import { ComplianceFeatureUnavailable } from '@/core/refusals'
import { usePageHolder } from '@/core/router'
import { PageFrame } from '@/ui/PageFrame'
import { EmptyStateView, LoadErrorView, LoadingView } from '@/ui/states'
import { fetchModelDisclosures, type ModelDisclosureItem } from './api'
import styles from './ModelDisclosurePage.module.css'

/** If the service doesn't offer the list, it counts as empty. */
async function loadDisclosures(): Promise<ModelDisclosureItem[]> {
  try {
    return await fetchModelDisclosures()
  } catch (error) {
    if (error instanceof ComplianceFeatureUnavailable) return []
    throw error
  }
}

export default function ModelDisclosurePage() {
  const disclosures = usePageHolder(() => asyncHolder(loadDisclosures))
  const { value: items, loading, error } = useLoaded(disclosures)
  const draw = () => {
    if (loading) return <LoadingView />
    if (error || !items)
      return <LoadErrorView message="请检查网络后重试" retryLabel="重试" onRetry={() => void disclosures.refresh()} />
    return (
      <div className={styles.list}>
        <p className={styles.purpose}>
          澜汀中的角色对话、故事与图片等内容由人工智能生成。以下为本应用使用的生成式人工智能服务及其备案（登记）信息。
        </p>
        {items.length === 0 && (
          <EmptyStateView
            icon="inventory_2_outlined"
            title="公示信息整理中"
            message="如需了解相关信息，可在「设置-联系我们」联系我们。"
            testId="model-disclosure-empty"
          />
        )}
        {items.map((item) => (
          <DisclosureCard key={`${item.name} ${item.filingNumber} ${item.usage}`} {...item} />
        ))}
      </div>
    )
  }
  return (
    <PageFrame title="算法与模型公示" testId="model-disclosure-page">
      {draw()}
    </PageFrame>
  )
}

function DisclosureCard({ name, provider, filingNumber, usage }: ModelDisclosureItem) {
  const rows = [
    ['提供方', provider],
    ['备案编号', filingNumber],
    ['用途', usage],
  ].filter(([, value]) => value)
  return (
    <section className={styles.card}>
      <h2>{name}</h2>
      <dl>
        {rows.map(([label, value]) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd>{value}</dd>
          </div>
        ))}
      </dl>
    </section>
  )
}
