export { changeText } from './changeText'
