export { DesktopBackButton } from './home/DesktopBackButton'
export { PhoneAppIcon } from './icons/PhoneAppIcon'
