import { useState } from 'react'
import { useBackGuard } from '@/core/router'
import { exitApp } from '@/platform/phone'
import type { LegalDocument } from '@/shared/records/legalDocuments'
import { PrimaryButton, TextButton } from '@/ui/buttons'
import { tellFailure } from '@/ui/feedback'
import { AppDialog, showAppDialog } from '@/ui/sheets'
import { recordPrivacyConsent } from './consent'
import styles from './PrivacyConsentPage.module.css'

const LILAC = '#B7A0FF'

const POINTS = [
  '为了实现注册登录和实名制要求，我们会收集你的手机号；',
  '你与智能体的对话需要发送给人工智能服务方生成回复，生成内容由AI产生，智能体并非真人；',
  '麦克风、相册、日历、通知等权限只在你使用相关功能时申请，你可以拒绝；',
  '你可以在设置中关闭个性化推荐、管理权限、注销账号；',
  '本服务仅面向已满18周岁的用户。',
]

const LINKS: Record<LegalDocument, string> = {
  userAgreement: '《用户协议》',
  privacyPolicy: '《隐私政策》',
  personalInfoList: '《个人信息收集清单》',
  thirdPartyList: '《第三方信息共享清单》',
  appPermissions: '《应用权限说明》',
}

const askToLeave = () =>
  showAppDialog<boolean>(
    ({ close }) => (
      <AppDialog
        title="温馨提示"
        message="我们需要你同意《用户协议》和《隐私政策》才能继续提供服务。如果你不同意，将无法使用澜汀。你可以再次查看协议后决定。"
        actions={
          <>
            <TextButton
              label="退出应用"
              color="var(--text-secondary)"
              testId="privacy-consent-exit"
              onTap={() => close(true)}
            />
            <div className={styles.look}>
              <PrimaryButton label="再看看" height={40} color={LILAC} glow={false} onTap={() => close(false)} />
            </div>
          </>
        }
      />
    ),
    { dismissible: 'back' },
  )

interface PrivacyConsentPageProps {
  onAgreed: () => void
  openDocument: (document: LegalDocument) => void
}

/** Shown instead of the app until the user accepts the current terms. */
export default function PrivacyConsentPage({ onAgreed, openDocument }: PrivacyConsentPageProps) {
  const [isSaving, setSaving] = useState(false)
  useBackGuard(() => false)

  async function agree() {
    setSaving(true)
    try {
      await recordPrivacyConsent()
      onAgreed()
    } catch (error) {
      console.error(error)
      setSaving(false)
      tellFailure(error, '保存失败，请重试')
    }
  }
  async function disagree() {
    if (await askToLeave()) await exitApp()
  }
  return (
    <div className={styles.page} data-testid="privacy-consent-page">
      <section className={styles.card}>
        <div className={styles.words}>
          <h1 className={styles.title}>欢迎使用澜汀</h1>
          <p>在使用前，请你仔细阅读并充分理解以下协议，特别是：</p>
          <ol className={styles.points}>
            {POINTS.map((point, index) => (
              <li key={point}>
                {index + 1}. {point}
              </li>
            ))}
          </ol>
          <div className={styles.links}>
            {Object.entries(LINKS).map(([document, text]) => (
              <button
                key={document}
                type="button"
                data-testid={`privacy-consent-link-${document}`}
                onClick={() => openDocument(document as LegalDocument)}
              >
                {text}
              </button>
            ))}
          </div>
          <p>点击“同意并继续”即表示你已阅读并同意上述协议。</p>
        </div>
        <div className={styles.actions}>
          <PrimaryButton
            label="同意并继续"
            color={LILAC}
            busy={isSaving}
            testId="privacy-consent-agree"
            onTap={() => void agree()}
          />
          <TextButton
            label="不同意"
            color="var(--text-secondary)"
            testId="privacy-consent-disagree"
            onTap={() => void disagree()}
          />
        </div>
      </section>
    </div>
  )
}
