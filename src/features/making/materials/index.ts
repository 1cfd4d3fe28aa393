export { savePictureToLibrary } from './api'
