import { useHolder } from '@/core/holders'
import { usePage, usePageHolder } from '@/core/router'
import { RestoredNotice } from '@/shared/restoredWork'
import { PageFrame } from '@/ui/PageFrame'
import { LoadErrorView, LoadingView } from '@/ui/states'
import { AgentPersonaForm } from './AgentPersonaForm'
import styles from './AgentPersonaPage.module.css'
import { agentPersonas } from './agentPersonaController'

/** The user's persona for one agent. Closes with `true` when it has been saved. */
export default function AgentPersonaPage({ agentId }: { agentId: string }) {
  const page = usePage()
  const controller = usePageHolder(() => {
    const controller = agentPersonas.of(agentId)
    controller.open()
    return controller
  })
  const { persona, failed, errorText } = useHolder(controller.state)
  async function save() {
    if (await controller.save()) page.close(true)
  }
  return (
    <PageFrame title="好友设定" className={styles.page}>
      <RestoredNotice restored={controller.restored} what="修改" />
      {persona ? (
        <AgentPersonaForm controller={controller} persona={persona} onSave={() => void save()} />
      ) : failed ? (
        <LoadErrorView message={errorText} onRetry={() => void controller.reload()} />
      ) : (
        <LoadingView label="正在读取好友设定..." />
      )}
    </PageFrame>
  )
}
