/*
 * Lets a signed-in user set or change the login password with a code sent to the phone number of
 * the account. The holder from `createPasswordSetting` loads the account's status, keeps the
 * fields and sends the requests, while the page draws its state. `hasPassword` selects the title,
 * and `hasPhone` decides between the form and a notice that a number has to be bound first.
 */
import { useHolder } from '@/core/holders'
import { useBackGuard, usePageHolder } from '@/core/router'
import { CodeInputRow } from '@/shared/phoneCodes'
import { mustWaitForSending } from '@/ui/feedback'
import { FormMainButton } from '@/ui/form/FormButtons'
import { FormNotice } from '@/ui/form/FormNotice'
import { FormBody, FormBottomBar, FormPage } from '@/ui/form/FormPage'
import { FormSection } from '@/ui/form/FormSection'
import { FormFieldLabel } from '@/ui/form/FormTextField'
import { askInDialog } from '@/ui/sheets'
import { NewPasswordFields } from './NewPasswordFields'
import { createPasswordSetting } from './passwordSetting'

/**
 * The dialog has a single button, so its answer carries no decision.
 */
const tellDone = (title: string, message: string) =>
  askInDialog({ title, message, actions: [{ label: '好的', value: true }] })

export default function SetPasswordPage() {
  // Loading starts where the holder is created and not in the body of the component, which runs
  // again on every render. The promise isn't awaited, so the page is drawn at once from the
  // holder's first state.
  const setting = usePageHolder((page) => {
    const setting = createPasswordSetting(page, tellDone)
    void setting.load()
    return setting
  })
  const { loading, saving, hasPhone, hasPassword, phone, sentTo, code, password, confirmation } = useHolder(
    setting.state,
  )
  // `sentTo` wins over `phone` once it is filled. If both are empty, the description names no
  // number and speaks of the phone bound to the account.
  const target = sentTo || phone
  useBackGuard(() => !mustWaitForSending(saving))
  // The main button has no tap handler while the status is loading or if the account has no phone,
  // so `submit` can't be started from it then.
  return (
    <FormPage
      title={hasPassword ? '修改登录密码' : '设置登录密码'}
      bottomBar={
        <FormBottomBar>
          <FormMainButton
            label="保存密码"
            icon="check"
            busy={saving}
            testId="set-password-submit"
            onTap={loading || !hasPhone ? undefined : () => void setting.submit()}
          />
        </FormBottomBar>
      }
    >
      {hasPhone ? (
        <FormBody>
          <FormSection
            title="验证手机号"
            icon="phone_iphone"
            description={`验证码会发到${target ? ` ${target}` : '你账号绑定的手机号'}`}
          >
            <div>
              <FormFieldLabel label="验证码" />
              <CodeInputRow
                value={code}
                onChange={(text) => setting.edit({ code: text })}
                phone={phone}
                requestCode={setting.sendCode}
                fieldTestId="set-password-code"
                buttonTestId="set-password-send"
              />
            </div>
          </FormSection>
          <FormSection title="新密码" icon="lock" description="6～128 位，建议字母和数字混合">
            <NewPasswordFields
              password={password}
              confirmation={confirmation}
              onEdit={setting.edit}
              passwordTestId="set-password-password"
              repeatTestId="set-password-confirm"
            />
          </FormSection>
          <FormNotice text="设置好以后，登录页选「账号密码登录」，账号填手机号即可；这个手机号绑了多个账号的话，登录时选这个账号" />
        </FormBody>
      ) : (
        <FormBody>
          <FormNotice text="你的账号还没有绑定手机号，请先在「设置」里绑定手机号，再用验证码设置密码" />
        </FormBody>
      )}
    </FormPage>
  )
}
