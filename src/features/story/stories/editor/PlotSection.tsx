import { useHolder } from '@/core/holders'
import type { StoryType } from '@/shared/stories'
import { FormSegmentedChoice } from '@/ui/form/FormChoices'
import { FormNotice } from '@/ui/form/FormNotice'
import { ChaptersEditor } from './ChaptersEditor'
import { StoryTextField } from './StoryTextField'
import type { StoryEditor } from './storyEditor'

const TYPES = [
  { label: '开放故事', value: 'OPEN', icon: 'explore' },
  { label: '主线故事', value: 'PLOTTED', icon: 'route' },
] as const

const PLOTTED = {
  notice:
    '按你写的章节一章章推进：每章要发生的事真正发生后进入下一章，走完最后一章迎来结局。导演会把剧情往这一章引，但不会替玩家做决定。',
  rules: '推进规则',
  rulesHint: '剧情节奏、风格、角色回应方式、几种结局的触发条件等；每章要发生的事写在上面的主线章节里',
}

const OPEN = {
  notice:
    '没有固定主线和必达结局：玩家去哪、做什么，导演都顺着往下演，不会自己收尾。玩家想结束时，在故事里点「结局」请导演写下结局。',
  rules: '推进规则与关键事件',
  rulesHint: '剧情节奏、可能发生的事件、角色回应方式等',
}

export function PlotSection({ editor }: { editor: StoryEditor }) {
  const storyType = useHolder(editor.draft, (draft) => draft.storyType)
  const isPlotted = storyType === 'PLOTTED'
  const texts = isPlotted ? PLOTTED : OPEN
  const choose = (type: StoryType) => editor.change((draft) => ({ ...draft, storyType: type }))
  return (
    <>
      <div data-testid="story-type-selector">
        <FormSegmentedChoice label="故事类型" items={TYPES} value={isPlotted ? 'PLOTTED' : 'OPEN'} onChange={choose} />
      </div>
      <FormNotice text={texts.notice} />
      {isPlotted && <ChaptersEditor editor={editor} />}
      <StoryTextField
        editor={editor}
        field="playerRole"
        label="玩家身份"
        hint="玩家在故事里是谁，比如“刚转学来的新生”；玩家开局时可以改"
        maxLength={800}
        minLines={2}
        maxLines={5}
      />
      <StoryTextField
        editor={editor}
        field="directorRules"
        label={texts.rules}
        help="仅导演可见"
        hint={texts.rulesHint}
        maxLength={3500}
        minLines={4}
        maxLines={10}
      />
    </>
  )
}
