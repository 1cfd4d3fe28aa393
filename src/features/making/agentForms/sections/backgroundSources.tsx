import { type Page, router } from '@/core/router'
import { Tappable } from '@/ui/buttons'
import { FormSheet } from '@/ui/form/FormSheet'
import { FormTag } from '@/ui/form/FormTag'
import { Icon, type IconName } from '@/ui/Icon'
import { showAppSheet } from '@/ui/sheets'
import { reduceHtmlToText } from '@/ui/text/stripHtmlMarkup'
import type { AgentDraft } from '../agentDraft'
import type { AgentForm } from '../agentForm'
import styles from './sections.module.css'

type Source = 'gallery' | 'library' | 'ai'

interface SourceChoice {
  source: Source
  icon: IconName
  title: string
  subtitle: string
}

const NEW_CHOICES: readonly SourceChoice[] = [
  { source: 'gallery', icon: 'photo_library', title: '上传图片', subtitle: '从手机相册中选择一张图片' },
  { source: 'library', icon: 'perm_media', title: '从素材库选择', subtitle: '使用平台提供的精美背景素材' },
  {
    source: 'ai',
    icon: 'auto_awesome',
    title: 'AI 生成图片',
    subtitle: '输入描述即可生成专属背景，更适合角色人设',
  },
]
const EDIT_CHOICES: readonly SourceChoice[] = [
  { source: 'gallery', icon: 'photo_library', title: '从本地相册选择', subtitle: '' },
  {
    source: 'library',
    icon: 'perm_media',
    title: '从素材库选择',
    subtitle: '可选择动态素材，聊天背景会循环播放',
  },
]

const askSource = (isNew: boolean) =>
  showAppSheet<Source>(({ close }) => (
    <FormSheet
      title="选择背景图片"
      subtitle={isNew ? '可以上传本地图片、从素材库选择，或者用 AI 生成专属背景' : undefined}
      onClose={() => close()}
      testId="background-sheet"
    >
      {(isNew ? NEW_CHOICES : EDIT_CHOICES).map(({ source, icon, title, subtitle }) => (
        <Tappable key={source} className={styles.source} onTap={() => close(source)} testId={`background-${source}`}>
          <span>
            <Icon name={icon} size={24} color="var(--accent-light)" />
            <span className={styles.grow}>
              <b>
                {title}
                {source === 'ai' && <FormTag text="推荐" />}
              </b>
              {subtitle && <small>{subtitle}</small>}
            </span>
            <Icon name="chevron_right" size={20} color="var(--text-dim)" />
          </span>
        </Tappable>
      ))}
    </FormSheet>
  ))

/** Returns a first description for the AI that draws the picture, made from what the agent's form contains. */
function backgroundSeedPrompt({ name, introduction, sex }: AgentDraft): string {
  const [who, what] = [reduceHtmlToText(name), reduceHtmlToText(introduction)]
  if (!who && !what) return ''
  const gender = ['', '男性', '女性'][sex]
  // without punctuation at the end, because a comma follows
  const parts = [who && `${gender}角色「${who}」`, what.slice(0, 120).replace(/[\s，。、；：！？…,.;:!?]+$/, '')]
  return [...parts, '半身立绘，精致五官，氛围感光影'].filter(Boolean).join('，')
}

/** Asks where to get the picture from, and opens that source. */
export async function chooseBackground(page: Page, form: AgentForm, isNew: boolean): Promise<void> {
  const source = await askSource(isNew)
  if (!source || !page.alive) return
  if (source === 'gallery') return form.picture.choose()
  if (source === 'library') void router.push('/suPage', 1)
  else void router.push('/createImage', { type: 1, seed_prompt: backgroundSeedPrompt(form.draft.get()) })
}
