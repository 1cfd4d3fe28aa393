export { PhoneAppIcon } from './icons/PhoneAppIcon'
