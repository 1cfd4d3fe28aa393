export { askImageSource } from './askImageSource'
export { PictureBox } from './PictureBox'
export { createPictureField, type PictureField, type PictureFieldOptions, type PictureFieldState } from './pictureField'
