export { TokenBillingNotice } from './switches/TokenBillingNotice'
