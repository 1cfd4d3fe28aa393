import { apiErrorTextOr, isFailureTold } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { savePictureToLibrary } from '@/features/making/materials'
import { haptic } from '@/platform/phone'
import { energyOverview } from '@/shared/energy'
import { tellEnergyShortage } from '@/shared/energyShortage'
import { isTaskActive } from '@/shared/paidTasks'
import { loadBillingConfig } from '@/shared/pricing'
import { hasLines, withReturned } from '@/shared/talk/returnedWords'
import { takeSuggestion } from '@/shared/talk/takeSuggestion'
import { typedLines } from '@/shared/talk/typedLines'
import { showSnack, tellFailure } from '@/ui/feedback'
import { createDrawing } from './drawing'
import { type ImageTask, imageFailureText } from './imageTask'

export const STYLES = ['二次元', '写实', '古风', '韩漫', '厚涂', '水彩', '3D 卡通', '赛博朋克'] as const
export type ImageStyle = (typeof STYLES)[number]

const SAMPLES = [
  '温柔学长，白衬衫，金丝眼镜，图书馆窗边，午后阳光，半身像',
  '银发狐耳少女，红白和服，樱花夜景，灯笼暖光',
  '冷峻少年将军，黑色铠甲，披风，战场黄昏，背光剪影',
  '咖啡店店长，围裙，卷发，笑眼，暖色调室内',
  '神秘占卜师，紫色斗篷，水晶球，星空背景',
  '元气运动少女，马尾，校服外套，操场，夏日',
  '古风书生，青衫折扇，竹林小径，晨雾',
  '霸道总裁，黑西装，落地窗前，城市夜景',
  '吸血鬼伯爵，银白长发，红瞳，哥特城堡，月光',
  '猫系男友，卫衣兜帽，慵懒表情，沙发上，暖光',
] as const

/** Returns three samples. After the last one, it starts again with the first. */
export const samplesOf = (batch: number): readonly string[] =>
  [0, 1, 2].map((place) => SAMPLES[(3 * batch + place) % SAMPLES.length] as string)

/** Descriptions that weren't drawn. They are shown again when the page opens with the same suggestion. */
const unsentDescriptions = typedLines('drawing')

export interface ImageForm {
  readonly description: string
  readonly style: ImageStyle | undefined
  readonly batch: number
}

/** Returns the text that is sent to the service. Empty without a description. */
export function composePrompt({ description, style }: Pick<ImageForm, 'description' | 'style'>): string {
  const text = description.trim()
  return text && style ? `${text}，画风：${style}` : text
}

export interface CreationView {
  /** Why the last action failed. */
  readonly error: string | undefined
  readonly isSaving: boolean
  /** The id of the picture that has been saved in the library. */
  readonly savedId: string | undefined
}

const FAILED = '操作失败，请稍后重试'
const IDLE: CreationView = { error: undefined, isSaving: false, savedId: undefined }

/** Lets the user describe a picture, have it drawn, and use or save it. */
export function createImageCreation(page: Pick<Page, 'alive' | 'onClose' | 'close'>, seedPrompt = '') {
  const drawing = createDrawing(page)
  const seed = seedPrompt.trim()
  const unsent = unsentDescriptions.of(seed)
  const form = stateHolder<ImageForm>({
    description: unsent.get() || seed,
    style: undefined,
    batch: 0,
  })
  const view = stateHolder(IDLE)
  function describe(description: string) {
    form.patch({ description })
    // the user may be correcting what was wrong
    view.patch({ error: undefined })
    unsent.set(description)
  }
  const field = { get: () => form.get().description, set: describe }
  // after a restart, the stored text is only available a moment later
  page.onClose(unsent.watch((description) => description && form.patch({ description })))
  /** Only forgets the text if it hasn't changed: a newer one is for another picture. */
  const forget = (description: string) => unsent.set((now) => (now === description ? '' : now))
  const findTask = () => drawing.state.get().value ?? undefined
  const isBusy = () => drawing.state.get().busy !== undefined || view.get().isSaving
  const isLocked = () => {
    const task = findTask()
    return isBusy() || (task !== undefined && isTaskActive(task))
  }

  function noteFailure(error: unknown) {
    if (!page.alive) tellFailure(error, FAILED)
    else if (!isFailureTold(error)) view.patch({ error: apiErrorTextOr(error, FAILED) })
  }
  // with a new picture or status, the last error no longer applies
  let last: ImageTask | null | undefined
  drawing.state.watch(({ value }) => {
    if (value && (value.id !== last?.id || value.status !== last.status)) view.patch({ error: undefined })
    if (value && value.id !== last?.id && value.prompt === composePrompt(form.get())) forget(form.get().description)
    last = value
  })
  if (form.get().description) void drawing.showLost()
  else
    void drawing.takeWords().then((words) => {
      const { description: typed } = form.get()
      // the field may already contain this text, from the device or typed again
      if (words && !hasLines(typed, words)) describe(withReturned(typed, words))
    })

  // loads the price and the user's energy
  void loadBillingConfig()
  void energyOverview.refresh()

  const startAnew = () => {
    drawing.startAnew()
    view.reset()
  }
  return {
    drawing: drawing.state,
    form: form as Watchable<ImageForm>,
    view: view as Watchable<CreationView>,
    describe,
    chooseStyle(style: ImageStyle) {
      if (isLocked()) return
      haptic('light')
      form.set((old) => ({ ...old, style: old.style === style ? undefined : style }))
    },
    takeSample(description: string) {
      haptic('light')
      takeSuggestion(page, field, SAMPLES, description)
    },
    clearDescription: () => takeSuggestion(page, field, SAMPLES, ''),
    showMoreSamples: () => form.set((old) => ({ ...old, batch: old.batch + 1 })),
    startAnew,

    /** Returns whether there is a picture to show: one that is being drawn, or one from an earlier attempt. */
    async generate(): Promise<boolean> {
      if (isLocked()) return false
      const prompt = composePrompt(form.get())
      if (!prompt) {
        view.patch({ error: '请输入形象描述' })
        return false
      }
      if (findTask()) startAnew()
      view.patch({ error: undefined })
      const { description } = form.get()
      try {
        const ordered = await drawing.draw(prompt, description, () => forget(description))
        if (ordered) haptic('medium')
        // another picture is already being drawn, so the text stays in the field
        if (ordered?.as === 'found' && ordered.task.prompt !== prompt) showSnack('已有图片正在生成，完成后再画这一张')
        return findTask() !== undefined
      } catch (error) {
        if (!tellEnergyShortage(error)) noteFailure(error)
        return false
      }
    },
    async cancel(): Promise<void> {
      if (isBusy()) return
      view.patch({ error: undefined })
      await drawing.cancel().catch(noteFailure)
    },
    /** Returns the picture to the page that opened this one. */
    pick({ imageUrl }: ImageTask) {
      if (!imageUrl || isBusy()) return
      haptic('light')
      page.close(imageUrl)
    },
    async save({ id, imageUrl }: ImageTask): Promise<void> {
      if (!imageUrl || isBusy()) return
      view.patch({ isSaving: true, error: undefined })
      try {
        await savePictureToLibrary(imageUrl)
        view.patch({ savedId: id })
        showSnack('已保存到素材库，还可以把它做成会动的图')
      } catch (error) {
        noteFailure(error)
      } finally {
        view.patch({ isSaving: false })
      }
    },
  }
}

export type ImageCreation = ReturnType<typeof createImageCreation>

/** Returns why the last action failed, or else why the picture failed. */
export const creationError = ({ error }: CreationView, task: ImageTask | null | undefined): string | undefined =>
  error ?? (task?.status === 'failed' ? imageFailureText(task) : undefined)
