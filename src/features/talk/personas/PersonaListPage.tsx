import { onAppLifecycle } from '@/core/appLife'
import { useHolder } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import { IconButton, PrimaryButton } from '@/ui/buttons'
import { PageFrame } from '@/ui/PageFrame'
import { confirmInDialog } from '@/ui/sheets'
import { EmptyStateView, LoadErrorView, LoadingView } from '@/ui/states'
import { PersonaCard } from './PersonaCard'
import { editPersona } from './PersonaEditorSheet'
import { PersonaListHeader } from './PersonaListHeader'
import styles from './PersonaListPage.module.css'
import type { Persona } from './persona'
import { personaList as list } from './personaList'

const confirmRemoval = ({ title }: Persona) =>
  confirmInDialog({
    title: '删除人设',
    message: `确定删除“${title}”？`,
    yes: '删除',
    destructive: true,
  })

export default function PersonaListPage() {
  usePageHolder((page) => {
    void list.refresh()
    // editing an old text would replace what another device has saved since
    page.onClose(onAppLifecycle((life) => void (life === 'resumed' && list.renewQuietly())))
  })
  const { personas, failed, busyPersonaId } = useHolder(list.state)
  const isFree = busyPersonaId === undefined

  async function edit(chosen?: Persona) {
    const persona = await list.ready(chosen)
    const draft = await editPersona(list, persona)
    if (draft) await list.save(draft, persona)
  }
  async function remove(persona: Persona) {
    if (await confirmRemoval(persona)) await list.remove(persona)
  }
  const add = isFree ? () => void edit() : undefined

  const drawBody = () => {
    if (!personas)
      return failed ? (
        <LoadErrorView title="人设加载失败" retryLabel="重试" onRetry={() => void list.refresh()} />
      ) : (
        <LoadingView />
      )
    const active = personas.find(({ isActive }) => isActive) ?? personas[0]
    if (!active)
      return (
        <EmptyStateView
          icon="badge"
          title="创建你的第一份人设"
          message="姓名、性别与背景会注入聊天，让智能体准确理解你是谁。"
        >
          <PrimaryButton label="新建人设" height={44} busy={!isFree} onTap={add} />
        </EmptyStateView>
      )
    return (
      <div className={styles.list}>
        <PersonaListHeader active={active} count={personas.length} onAdd={add} />
        <h2 className={styles.heading}>全部人设</h2>
        <ul className={styles.cards}>
          {personas.map((persona) => (
            <PersonaCard
              key={persona.id}
              persona={persona}
              busy={busyPersonaId === persona.id}
              disabled={!isFree}
              onChoose={() => void list.activate(persona)}
              onEdit={() => void edit(persona)}
              onRemove={() => void remove(persona)}
            />
          ))}
        </ul>
      </div>
    )
  }
  return (
    <PageFrame
      title="我的人设"
      actions={<IconButton icon="add" label="新增人设" onTap={add} />}
      onRefresh={personas ? list.refresh : undefined}
    >
      {drawBody()}
    </PageFrame>
  )
}
