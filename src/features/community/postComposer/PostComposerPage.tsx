/*
 * Draws the screen for a new post and turns taps into calls on one composer holder, which keeps
 * the form, the picture and the mode. The mode decides between the agent picker, the form and a
 * loading view. The button, the form body and the toolbar read the composer's holders themselves,
 * so a change made in one of them reaches the others through the composer and not through props.
 * The exception is a ref to the poll question, which the toolbar uses to focus a field that the
 * form body mounts.
 */
import { type RefObject, useRef } from 'react'
import { flushSync } from 'react-dom'
import { useHolder } from '@/core/holders'
import { type ScreenProps, useBackGuard, usePageHolder } from '@/core/router'
import { AgentRoleBadge, AgentSquareAvatar } from '@/features/community/posts'
import { askImageSource } from '@/shared/pictureField'
import type { PostAgentRef } from '@/shared/records/references'
import { ActionButton, IconButton, TextButton } from '@/ui/buttons'
import { FormErrorBanner } from '@/ui/form/FormErrorBanner'
import { type TextField, TextInput } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { PageFrame } from '@/ui/PageFrame'
import { Spinner } from '@/ui/Spinner'
import { confirmInDialog } from '@/ui/sheets'
import { LoadingView } from '@/ui/states'
import { countGraphemes } from '@/ui/text/graphemes'
import { createAgentPicker } from './agentPicker'
import { PollEditor } from './PollEditor'
import { PostAgentPicker } from './PostAgentPicker'
import styles from './PostComposerPage.module.css'
import { createPostComposer, type PostComposer } from './postComposer'
import { canPublish, MOST_CHARACTERS } from './postForm'

/**
 * Compared inclusively with the grapheme count: 479 leaves the counter plain, 480 marks it. It
 * affects only the look; MOST_CHARACTERS is the limit.
 */
const WARN_FROM = 480

/**
 * Handed to composer.mayLeave as a callback, so the composer decides whether the question is asked
 * and what the answer leads to.
 */
const askToGiveUp = () =>
  confirmInDialog({
    title: '放弃此次编辑？',
    message: '退出后当前内容将不会保存。',
    no: '继续编辑',
    yes: '放弃',
    destructive: true,
  })

export default function PostComposerPage({ agent }: ScreenProps<'/createPost'>) {
  const composer = usePageHolder((page) => createPostComposer(page, agent))
  const { mode: ownMode, askingForLast } = useHolder(composer.state)
  // While the composer looks up the last post, the mode is hidden, so neither the picker nor the
  // form matches. Otherwise the user could type into a form that may still be filled with restored
  // text.
  const mode = askingForLast ? undefined : ownMode
  const pollQuestion = useRef<TextField>(null)
  // Stays above the early return, because hooks must run in the same order on each render, and
  // because leaving the picker step has to go through the guard too.
  useBackGuard(() => composer.mayLeave(askToGiveUp))
  if (mode === 'pickAgent') return <PickerStep composer={composer} />
  // Modes other than "compose", such as "checkingPreset", show only the title and the LoadingView,
  // without button or toolbar.
  return (
    <PageFrame
      title="发布"
      actions={mode === 'compose' && <PublishButton composer={composer} />}
      footer={mode === 'compose' && <ComposerToolbar composer={composer} pollQuestion={pollQuestion} />}
      testId="post-composer"
    >
      {mode === 'compose' ? <PostFormView composer={composer} pollQuestion={pollQuestion} /> : <LoadingView />}
    </PageFrame>
  )
}

function PickerStep({ composer }: { composer: PostComposer }) {
  const { pickerNotice, recommendationRequired } = useHolder(composer.state)
  const selectedId = useHolder(composer.form, ({ agent }) => agent?.agentId)
  const picker = usePageHolder((page) => createAgentPicker(page, composer, pickerNotice))
  // Without onSkip the picker offers no way round the choice, which is needed once the service has
  // demanded a recommendation.
  return (
    <PageFrame title="选择要推荐的崽" fixed>
      <PostAgentPicker
        picker={picker}
        selectedId={selectedId}
        onSkip={recommendationRequired ? undefined : composer.postWithoutAgent}
      />
    </PageFrame>
  )
}

function PublishButton({ composer }: { composer: PostComposer }) {
  const form = useHolder(composer.form)
  const hasPicture = useHolder(composer.picture.state, ({ shown }) => shown !== '')
  // A picture alone is enough, even with blank text. A running upload doesn't disable the button,
  // because composer.publish waits for it.
  const isReady = canPublish(form, hasPicture)
  return (
    <ActionButton
      label="发布"
      className={styles.publish}
      busy={form.publishing}
      spinnerSize={16}
      onTap={isReady ? () => void composer.publish() : undefined}
      testId="post-publish"
    >
      <span>发布</span>
    </ActionButton>
  )
}

interface FormPartProps {
  composer: PostComposer
  /**
   * Null until PollEditor has mounted its question field, so it must be read after the poll is
   * rendered.
   */
  pollQuestion: RefObject<TextField | null>
}

function PostFormView({ composer, pollQuestion }: FormPartProps) {
  const { text, errorText, poll, agent, publishing } = useHolder(composer.form)
  const { recommending } = useHolder(composer.state)
  // While the post is being sent, inert blocks taps, typing and focus in the whole form body. The
  // toolbar lies outside this element and checks `publishing` itself.
  return (
    <div className={styles.form} inert={publishing}>
      {errorText && <FormErrorBanner message={errorText} />}
      {recommending && <RecommendAgentBar agent={agent} onChange={() => composer.openAgentPicker()} />}
      <TextInput
        value={text}
        onChange={composer.write}
        hint="分享你的新鲜事…"
        label="帖子内容"
        maxLength={MOST_CHARACTERS}
        minLines={5}
        maxLines={40}
        autoFocus
        className={styles.text}
        testId="post-text"
      />
      <PictureSlot composer={composer} />
      {poll && <PollEditor composer={composer} poll={poll} question={pollQuestion} />}
    </div>
  )
}

const RecommendAgentBar = ({ agent, onChange }: { agent: PostAgentRef | undefined; onChange: () => void }) => (
  <div className={styles.agent} data-testid="create-post-agent-bar">
    {agent ? <AgentSquareAvatar src={agent.avatarUrl} size={36} /> : <Icon name="smart_toy" color="var(--text-dim)" />}
    <p>
      {agent ? (
        <>
          推荐 <b>{agent.name}</b>
          <AgentRoleBadge role={agent.role} />
        </>
      ) : (
        '还没有选要推荐的崽'
      )}
    </p>
    <TextButton label={agent ? '更换' : '去选择'} testId="create-post-agent-change" onTap={onChange} />
  </div>
)

async function choosePicture({ picture }: PostComposer) {
  // Without a source nothing is chosen, and the present picture stays.
  const source = await askImageSource()
  if (source) await picture.choose(source)
}

function PictureSlot({ composer }: { composer: PostComposer }) {
  const { shown, uploading } = useHolder(composer.picture.state)
  // The empty string means no picture. The remove button sets the same value, which brings this
  // button back.
  if (!shown)
    return (
      <button type="button" className={styles.add} onClick={() => void choosePicture(composer)}>
        <Icon name="add_photo_alternate" size={28} />
        添加图片
      </button>
    )
  return (
    <div className={styles.picture}>
      <CachedImageView src={shown} height="auto" eager />
      {uploading && (
        <span className={styles.busy}>
          <Spinner size={24} />
        </span>
      )}
      <button type="button" aria-label="移除图片" onClick={() => composer.picture.set('')}>
        <Icon name="close" size={18} />
      </button>
    </div>
  )
}

function ComposerToolbar({ composer, pollQuestion }: FormPartProps) {
  const { text, poll, publishing } = useHolder(composer.form)
  const hasPicture = useHolder(composer.picture.state, ({ shown }) => shown !== '')
  const count = countGraphemes(text)
  // A post holds one picture, so the present one must be removed before the toolbar can add
  // another.
  const canAddPicture = !hasPicture && !publishing
  // focus the question, because the poll is added below the picture and may be out of sight
  const addPoll = () => {
    // Renders at once, so that PollEditor is mounted and the ref is set on the next line. With
    // React's usual batching the ref would still be null there.
    flushSync(composer.addPoll)
    pollQuestion.current?.focus()
  }
  // An empty string puts the data-near-limit attribute on the counter, while undefined leaves it
  // out.
  return (
    <div className={styles.toolbar}>
      <IconButton
        icon="image_outlined"
        label="添加图片"
        onTap={canAddPicture ? () => void choosePicture(composer) : undefined}
      />
      <IconButton icon="poll_outlined" label="添加投票" onTap={poll || publishing ? undefined : addPoll} />
      <span data-near-limit={count >= WARN_FROM ? '' : undefined}>
        {count}/{MOST_CHARACTERS}
      </span>
    </div>
  )
}
