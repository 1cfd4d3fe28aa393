import type { Service } from '../server'
import { keepPicture } from '../shared/keepPicture'

/** Keeps what people upload until the service ends. */
export default function addUpload({ post, state }: Service) {
  post('/upload/uploadImage', { body: { file: 'file' } }, ({ body: { file } }) => keepPicture(state, file))
}
