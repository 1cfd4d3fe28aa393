/** The result of "/backgroundMusicPage". An empty id means "无背景音乐". */
export interface BackgroundMusic {
  readonly id: string
  readonly name: string
  readonly url: string
  readonly tags: readonly string[]
}
