import { useHolder } from '@/core/holders'
import { router } from '@/core/router'
import { voiceSummary } from '@/shared/records/voiceMix'
import { Tappable } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import type { AgentForm } from '../agentForm'
import styles from './sections.module.css'

interface PickerRowProps {
  icon: IconName
  title: string
  value: string | undefined
  onTap: () => void
}

const PickerRow = ({ icon, title, value, onTap }: PickerRowProps) => (
  <Tappable className={styles.row} onTap={onTap}>
    <span>
      <Icon name={icon} size={20} color="var(--accent-light)" />
      <b>{title}</b>
      <em>{value ?? '点击选择'}</em>
      <Icon name="chevron_right" size={20} color="var(--text-dim)" />
    </span>
  </Tappable>
)

export function MusicRow({ form }: { form: AgentForm }) {
  const music = useHolder(form.draft, (draft) => draft.music)
  const pick = () => void router.push('/backgroundMusicPage', music?.id ?? '')
  return <PickerRow icon="music_note" title="背景音乐" value={music?.name} onTap={pick} />
}

export function VoiceRow({ form }: { form: AgentForm }) {
  const voice = useHolder(form.draft, (draft) => draft.voice)
  const pick = () => void router.push('/voicePage', voice)
  const summary = voice.weights.length > 0 ? voiceSummary(voice) : undefined
  return <PickerRow icon="record_voice_over" title="音色选择" value={summary} onTap={pick} />
}
