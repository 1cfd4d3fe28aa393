import { settings } from '@/core/settings'

/** The company that runs the service, for the legal texts, the contact page and the recharge notes. */
export const operator = {
  name: '汀岸网络科技有限公司',
  get address() {
    return settings.operatorAddress
  },
  get mail() {
    return settings.supportMail
  },
}
