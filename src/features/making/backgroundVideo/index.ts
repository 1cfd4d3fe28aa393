export { BackgroundVideoSection } from './BackgroundVideoSection'
export { createBackgroundVideo } from './backgroundVideo'
