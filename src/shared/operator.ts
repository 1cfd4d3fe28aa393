import { settings } from '@/core/settings'

/** Who runs the service, as the legal texts, the contact page and the recharge notes name it. */
export const operator = {
  name: '汀岸网络科技有限公司',
  get address() {
    return settings.operatorAddress
  },
  get mail() {
    return settings.supportMail
  },
}
