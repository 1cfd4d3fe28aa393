/*
 * Lays out the form for a new post: text, visibility and pictures, with the publish button in the
 * title bar. One composer holds the whole draft. The cards receive it as a prop, read the parts of
 * its state that they show and write changes back with `patch` or the composer's methods.
 * Publishing takes the draft from that state, not from the inputs, and its `publishing` flag locks
 * the controls until the outcome is known.
 */
import { useHolder, useLoaded } from '@/core/holders'
import { useBackGuard, usePageHolder } from '@/core/router'
import { userProfile } from '@/shared/people/userProfile'
import { ActionButton, Tappable } from '@/ui/buttons'
import { mustWaitForSending } from '@/ui/feedback'
import { closeKeyboardOnDrag } from '@/ui/form/closeKeyboardOnDrag'
import { TextInput } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import { IconTile } from '@/ui/IconTile'
import { PageFrame } from '@/ui/PageFrame'
import { Spinner } from '@/ui/Spinner'
import { graphemes } from '@/ui/text/graphemes'
import { SpaceAvatar } from '../pieces/SpaceAvatar'
import { type Composer, createComposer, MOST_LETTERS, USUAL_LETTERS } from './composer'
import { PicturesCard } from './PicturesCard'
import styles from './SpaceComposerPage.module.css'
import { chooseVisibility } from './VisibilitySheet'
import { describeVisibility } from './visibility'

/** Writes a post for the user's friends. */
export default function SpaceComposerPage() {
  // Created once for the page and handed to each card, so that they all edit the same draft.
  const composer = usePageHolder(createComposer)
  const state = useHolder(composer.state)
  // If publishing fails, the post has to return to this form, so the user must not leave or write another post until
  // then.
  useBackGuard(() => !mustWaitForSending(state.publishing))
  // The publish button has no handler while `canPublish` is false, for instance when the text is
  // only spaces and there is no picture. `publish` checks the state again itself, so a second tap
  // before the next render starts nothing.
  return (
    <PageFrame
      title="发布动态"
      actions={
        <ActionButton
          label="发表"
          busy={state.publishing}
          onTap={composer.canPublish(state) ? () => void composer.publish() : undefined}
          className={styles.publish}
          testId="space-composer-publish"
        >
          <span>发表</span>
        </ActionButton>
      }
      testId="space-composer"
    >
      <div className={styles.form} {...closeKeyboardOnDrag}>
        <TextCard composer={composer} />
        <VisibilityRow composer={composer} />
        <PicturesCard composer={composer} />
        <p className={styles.tip}>
          <Icon name="tips_and_updates" size={16} />
          长按图片右上角拖拽手柄可以调整顺序，发布后会按当前顺序展示。
        </p>
      </div>
    </PageFrame>
  )
}

function TextCard({ composer: { state } }: { composer: Composer }) {
  const text = useHolder(state, (now) => now.text)
  const isPublishing = useHolder(state, (now) => now.publishing)
  const avatarUrl = useLoaded(userProfile).value?.avatarUrl
  // Counts what a reader sees as one letter, so an emoji made of several code units counts once.
  // At 300 the counter still looks normal. At 301 it reads 301/300 and gets `data-long`, while the
  // input's own limit is the higher `MOST_LETTERS`.
  const count = graphemes(text).length
  return (
    <section className={styles.card}>
      <header className={styles.author}>
        <SpaceAvatar writer={{ name: '我', avatarUrl }} size={42} />
        <span>
          <b>我</b>
          发布到澜汀空间
        </span>
        <em>说说</em>
      </header>
      <TextInput
        value={text}
        onChange={(typed) => state.patch({ text: typed })}
        hint="分享此刻的想法..."
        label="动态内容"
        minLines={6}
        maxLines={12}
        maxLength={MOST_LETTERS}
        readOnly={isPublishing}
        className={styles.input}
        testId="space-composer-text"
      />
      <p className={styles.foot}>
        <span>支持文字和最多 3 张图片</span>
        <span data-long={count > USUAL_LETTERS ? '' : undefined}>
          {count}/{USUAL_LETTERS}
        </span>
      </p>
    </section>
  )
}

/**
 * Can't be tapped while the friends are loading, because the sheet needs their list, nor while the
 * post is being published.
 */
function VisibilityRow({ composer }: { composer: Composer }) {
  const { visibility, publishing } = useHolder(composer.state)
  const loading = useHolder(composer.friends, (friends) => friends.loading)
  const choose = async () => {
    // `findFriends` tries to load the friends again if there are none yet. If that fails too, it
    // returns an empty list, and the sheet still opens, so the user can switch between everybody
    // and nobody.
    const chosen = await chooseVisibility(visibility, await composer.findFriends())
    // Closing the sheet without an answer gives undefined, which leaves the earlier choice as it
    // was.
    if (chosen) composer.state.patch({ visibility: chosen })
  }
  return (
    <Tappable
      className={`${styles.card} ${styles.visibility}`}
      onTap={loading || publishing ? undefined : () => void choose()}
      testId="space-composer-visibility"
    >
      <IconTile icon="visibility" color="#4f8cff" />
      <span>
        <b>谁可以看</b>
        {loading ? '正在加载好友...' : describeVisibility(visibility)}
      </span>
      {loading ? <Spinner size={18} /> : <Icon name="chevron_right" size={20} />}
    </Tappable>
  )
}
