export { BackgroundVideoSection } from './BackgroundVideoSection'
