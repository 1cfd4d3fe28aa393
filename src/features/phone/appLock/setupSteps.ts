import type { AppLockCommand, AppLockStatus } from '@/shared/appLock'

export interface SetupStep {
  readonly key: string
  readonly title: string
  readonly text: string
  /** Where the user finds the switch. */
  readonly hint: string
  readonly isDone: boolean
  readonly isOptional?: boolean
  /** The command that opens the phone's settings for this step. */
  readonly opens: AppLockCommand
}

/** Manufacturers whose phones stop background services unless the user allows them. */
const STOPPING_MAKERS = [
  'xiaomi',
  'redmi',
  'poco',
  'huawei',
  'honor',
  'oppo',
  'realme',
  'oneplus',
  'vivo',
  'iqoo',
  'meizu',
]

/**
 * `opened` contains the keys of the steps whose settings were opened from here. The app can't ask whether autostart is
 * allowed, so that step counts as done once its settings were opened.
 */
export function listSetupSteps(status: AppLockStatus, opened: ReadonlySet<string>): SetupStep[] {
  const steps: SetupStep[] = [
    {
      key: 'accessibility',
      title: '打开「澜汀 · 应用锁」',
      text: 'ta 得知道你现在打开的是哪个应用，才能在该拦的时候拦下来。这个服务只读应用名称，读不到你在任何应用里的内容、输入或界面信息——技术上就没开那个能力。关掉之后应用锁立刻失效。',
      hint: '在「已下载的应用」里找到它，打开开关',
      isDone: status.accessibility,
      opens: 'openAccessibilitySettings',
    },
    {
      key: 'overlay',
      title: '允许显示在其他应用上层',
      text: '拦下来的那层提示要盖在别的应用上面。没有这个权限，ta 知道你打开了，但拦不住。',
      hint: '找到「澜汀」，打开开关',
      isDone: status.overlay,
      opens: 'openOverlaySettings',
    },
  ]
  if (!status.accessibility)
    steps.push({
      key: 'usage',
      title: '允许查看使用情况（备用）',
      text: '上面那个没法开的时候可以用这个顶一下。但它在一些手机上对部分应用拿不到前台状态，可能会漏拦。',
      hint: '在列表里找到「澜汀」，打开开关',
      isDone: status.usageAccess,
      isOptional: true,
      opens: 'openUsageAccessSettings',
    })
  if (status.hasAutoStartSettings && STOPPING_MAKERS.includes(status.manufacturer))
    steps.push({
      key: 'autostart',
      title: '自启动 + 电池不受限制',
      text: '这一步在你的手机上是必须的，不是建议。省电策略不改成「无限制」的话，系统会在无障碍服务连上几秒后就把它冻结，事件收不到，被锁的应用照样能打开——而且没有任何报错，看起来就像功能坏了。',
      hint: '两个都要开：自启动打开；省电策略选「无限制」',
      isDone: opened.has('autostart'),
      opens: 'openAutoStartSettings',
    })
  return steps
}
