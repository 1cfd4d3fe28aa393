export { askImageSource } from './askImageSource'
export { askPictureSource } from './askPictureSource'
export { PictureBox } from './PictureBox'
export { createPictureField, type PictureField, type PictureFieldOptions } from './pictureField'
