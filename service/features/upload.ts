import type { Service } from '../server'
import { keepPicture } from '../shared/keepPicture'

/** Pictures that people send before they say what for. */
export default function addUpload({ post, state }: Service) {
  post('/upload/uploadImage', { body: { file: 'file' } }, ({ body }) => keepPicture(state, body.file))
}
