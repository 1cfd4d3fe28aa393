import type { ChatSpark } from '@/shared/microChat/records/spark'

export interface SparkProgress {
  readonly title: string
  readonly count: string
  readonly caption: string
  /** 0 to 1 */
  readonly share: number
}

/** A spark that went out has no progress, even if the service still sends its old one. */
export function sparkProgress(spark: ChatSpark): SparkProgress {
  const { active, level, progressNumerator: done, progressDenominator: needed } = spark
  if (!active)
    return {
      title: '重新点亮火花',
      count: `0/${spark.nextTargetDays} 天`,
      caption: '发送一条消息即可重新开始，重燃后连续天数从 1 计算。',
      share: 0,
    }
  const isHighest = level > 3
  return {
    title: isHighest ? '恒久火花' : `下一站 · ${spark.nextLevelName}`,
    count: `${done}/${needed} 天`,
    caption: isHighest
      ? '最高等级已达成，继续聊天让火花保持明亮。'
      : `再连续聊 ${spark.daysToNextLevel} 天，火花将升级并解锁新的颜色。`,
    share: needed > 0 ? Math.min(1, Math.max(0, done / needed)) : 0,
  }
}
