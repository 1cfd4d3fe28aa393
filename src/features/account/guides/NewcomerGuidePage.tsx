/*
 * Renders the newcomer guide from fixed texts, without state or requests. The sections share one
 * frame, `Section`, and except for the currencies their entries are shown as `TextCard`. The last
 * row leads on to the user guide, where the prices are explained.
 */
import type { ReactNode } from 'react'
import { router } from '@/core/router'
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { PageFrame } from '@/ui/PageFrame'
import styles from './NewcomerGuidePage.module.css'
import { CHAT_SWITCHES, CURRENCIES, FIVE_TABS, MORE_TO_DO, THREE_STEPS } from './newcomerTexts'

/** The same for all users, and readable without a network. */
export default function NewcomerGuidePage() {
  // Apart from the currencies, the entries are tuples that are taken apart by position, so their
  // order matters: title and text, with the icon in front for the tabs. Titles serve as React keys
  // and must differ within a section. Steps are numbered by their place in the array, from index +
  // 1. `Section` and `TextCard` are constants defined further down, which works because this
  // function only runs after the whole module has been evaluated.
  return (
    <PageFrame title="新手指南">
      <div className={styles.page}>
        <section className={styles.intro}>
          <h2>澜汀是什么</h2>
          <p>
            这里是和 AI
            角色聊天的地方。你可以和别人做好的角色聊，也可以自己捏一个。除了聊天，还有模拟社交、小游戏和创作工具。不用一次读完这一页：先照着「三步开始」做，其余的等用到时再回来看。
          </p>
        </section>
        <Section title="三步开始" subtitle="照着做，五分钟内聊上第一句">
          {THREE_STEPS.map(([title, text], index) => (
            <TextCard key={title} title={title} text={text} mark={<b>{index + 1}</b>} />
          ))}
        </Section>
        <Section title="五个页签分别做什么" subtitle="底部导航从左到右">
          {FIVE_TABS.map(([icon, title, text]) => (
            <TextCard key={title} title={title} text={text} mark={<Icon name={icon} size={22} />} />
          ))}
        </Section>
        <Section title="能量和铜币" subtitle="两种货币，用途完全不同">
          <div className={styles.money}>
            {CURRENCIES.map(({ emoji, name, color, text }) => (
              <div key={name}>
                <span className={styles.emoji}>{emoji}</span>
                <p className={styles.about}>
                  <strong style={{ color }}>{name}</strong>
                  {text}
                </p>
              </div>
            ))}
            <p className={styles.tip}>
              <span>💡</span>
              刚开始别急着充值。先用签到的能量把普通聊天玩明白，确认喜欢这个角色再考虑花钱。深度思考会明显加快能量消耗，想省着用就先别开。
            </p>
          </div>
        </Section>
        <Section title="聊天时的几个开关" subtitle="都在聊天页里，按需开">
          {CHAT_SWITCHES.map(([title, text]) => (
            <TextCard key={title} title={title} text={text} />
          ))}
        </Section>
        <Section title="聊腻了可以做什么" subtitle="这些不是必须的，但很多人不知道">
          {MORE_TO_DO.map(([title, text]) => (
            <TextCard key={title} title={title} text={text} />
          ))}
        </Section>
        <Tappable className={styles.link} onTap={() => void router.push('/userGuide')}>
          <span>
            <strong>想知道每项功能具体怎么算钱？</strong>
            <small>功能说明书里有逐项的用法和计费明细</small>
          </span>
          <Icon name="chevron_right" size={22} />
        </Tappable>
      </div>
    </PageFrame>
  )
}

/**
 * The children follow the header directly, without a wrapper of their own, so a section can hold
 * cards as well as the single block with the currencies.
 */
const Section = ({ title, subtitle, children }: { title: string; subtitle: string; children: ReactNode }) => (
  <section className={styles.section}>
    <header>
      <h2>{title}</h2>
      <p className={styles.subtitle}>{subtitle}</p>
    </header>
    {children}
  </section>
)

/**
 * `mark` is a number for the three steps and an icon for the tabs. The chat switches and further
 * ideas pass none; then its span is left out too, so no empty box stands before the words.
 */
const TextCard = ({ title, text, mark }: { title: string; text: string; mark?: ReactNode }) => (
  <article className={styles.card}>
    {mark && <span className={styles.mark}>{mark}</span>}
    <div>
      <h3>{title}</h3>
      <p>{text}</p>
    </div>
  </article>
)
