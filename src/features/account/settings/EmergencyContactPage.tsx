import { useHolder } from '@/core/holders'
import { useBackGuard, usePageHolder } from '@/core/router'
import { dialHotline } from '@/shared/accountWarnings'
import { RestoredNotice } from '@/shared/restoredWork'
import { PrimaryButton, SecondaryButton } from '@/ui/buttons'
import { FormErrorBanner } from '@/ui/form/FormErrorBanner'
import { FormTextField } from '@/ui/form/FormTextField'
import { CharacterFormatter } from '@/ui/form/formatters'
import { Icon } from '@/ui/Icon'
import { PageFrame } from '@/ui/PageFrame'
import { ContactInfoHeader } from '@/ui/SectionHeading'
import { showConfirmSheet } from '@/ui/sheets'
import { EmptyStateView, LoadErrorView, LoadingView } from '@/ui/states'
import styles from './EmergencyContactPage.module.css'
import { createEmergencyContact, RELATIONS } from './emergencyContact'

const HOTLINE = '12356'
const PHONE_SIGNS = [new CharacterFormatter(/[0-9+\-\s]/)]

const confirmDeletion = () =>
  showConfirmSheet({
    title: '删除紧急联系人',
    message: '删除后，需要帮助时将不再提醒你联系 TA。确定删除吗？',
    confirmTestId: 'emergency-contact-delete-confirm',
  })

const HotlineCard = () => (
  <button
    type="button"
    className={styles.hotline}
    data-testid="emergency-contact-hotline"
    onClick={() => void dialHotline(HOTLINE)}
  >
    <Icon name="call" />
    <span>
      <span className={styles.caption}>心理援助热线（24 小时）</span>
      <strong>{HOTLINE}</strong>
    </span>
    <span className={styles.dial}>点击拨打</span>
  </button>
)

export default function EmergencyContactPage() {
  const contact = usePageHolder((page) => {
    const contact = createEmergencyContact(page, confirmDeletion)
    void contact.load()
    return contact
  })
  const { status } = useHolder(contact.state)
  return (
    <PageFrame title="紧急联系人" testId="emergency-contact-page">
      {status === 'loading' && <LoadingView />}
      {status === 'error' && (
        <LoadErrorView message="请检查网络后重试" retryLabel="重试" onRetry={() => void contact.load()} />
      )}
      {status === 'unavailable' && (
        <div className={styles.content} data-testid="emergency-contact-unavailable">
          <EmptyStateView
            icon="contact_phone_outlined"
            title="暂不支持设置紧急联系人"
            message="服务升级后即可设置。如果你现在需要帮助，请拨打心理援助热线。"
            compact
          />
          <HotlineCard />
        </div>
      )}
      {status === 'ready' && <ContactForm contact={contact} />}
    </PageFrame>
  )
}

function ContactForm({ contact }: { contact: ReturnType<typeof createEmergencyContact> }) {
  const { name, phone, relation, detail, stored, errorText, saving, deleting } = useHolder(contact.state)
  const isBusy = saving || deleting
  useBackGuard(contact.mayLeave)
  return (
    <div className={styles.content}>
      <RestoredNotice restored={contact.restored} />
      <p className={styles.purpose}>
        当你在聊天中流露出需要帮助的迹象时，我们会提醒你联系身边信任的人。紧急联系人信息仅用于安全保护，不会用于其他用途，也不会向第三方提供。
      </p>
      <HotlineCard />
      <ContactInfoHeader />
      <FormTextField
        label="称呼"
        hint="例如：妈妈、小林"
        value={name}
        maxLength={20}
        testId="emergency-contact-name"
        onChange={(name) => contact.edit({ name })}
      />
      <FormTextField
        label="电话号码"
        type="tel"
        value={phone}
        maxLength={24}
        formatters={PHONE_SIGNS}
        testId="emergency-contact-phone"
        onChange={(phone) => contact.edit({ phone })}
      />
      <fieldset className={styles.relations} aria-label="关系">
        <p>关系</p>
        {RELATIONS.map((one) => (
          <button
            key={one}
            type="button"
            aria-pressed={one === relation}
            onClick={() => contact.edit({ relation: one })}
          >
            {one}
          </button>
        ))}
      </fieldset>
      {relation === '其他' && (
        <FormTextField
          label="具体关系（选填）"
          value={detail}
          maxLength={10}
          onChange={(detail) => contact.edit({ detail })}
        />
      )}
      <FormErrorBanner message={errorText} testId="emergency-contact-error" />
      <PrimaryButton
        label={stored ? '更新' : '保存'}
        busy={saving}
        testId="emergency-contact-save"
        onTap={isBusy ? undefined : () => void contact.save()}
      />
      {stored && (
        <SecondaryButton
          label="删除紧急联系人"
          color="var(--error)"
          busy={deleting}
          testId="emergency-contact-delete"
          onTap={isBusy ? undefined : () => void contact.remove()}
        />
      )}
    </div>
  )
}
