import { asJsonObject, readRawText, readText } from '@/core/json'
import { usePageResult } from '@/core/router'
import type { BackgroundMusic } from '@/shared/records/backgroundMusic'
import type { TagEntry } from '@/shared/records/references'
import type { VoiceMixSettings } from '@/shared/records/voiceMix'
import type { AgentForm } from '../agentForm'

/** Takes over a picture or video from the material library. Videos come with a cover. */
function takeMaterial(form: AgentForm, answer: unknown) {
  const material = asJsonObject(answer) ?? {}
  const url = readText(material.url)
  if (!url) return
  if (readRawText(material.type) === '1') form.setBackground(readText(material.avatar_url) || url, url)
  else form.setBackground(url)
}

/** Takes over what the user chooses on other pages, once the form has been filled. */
export function useChoices(form: AgentForm, isFilled: boolean) {
  usePageResult<readonly TagEntry[]>('/tagPage', (tags) => form.patch({ tags }), isFilled)
  usePageResult<VoiceMixSettings>('/voicePage', (voice) => form.patch({ voice }), isFilled)
  const takeMusic = ({ id, name }: BackgroundMusic) => form.patch({ music: id ? { id, name } : undefined })
  usePageResult('/backgroundMusicPage', takeMusic, isFilled)
  usePageResult('/suPage', (material) => takeMaterial(form, material), isFilled)
  usePageResult<string>('/createImage', (address) => form.setBackground(address), isFilled)
}
