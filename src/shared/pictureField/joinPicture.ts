import type { StateHolder } from '@/core/holders'
import type { PictureField } from './pictureField'

type Pictures<K extends string> = { readonly [Key in K]: string | File }

/** A picture as one of a form's fields: what is picked stands there, and what is put there is shown. */
export function joinPicture<K extends string, F extends Pictures<K>>(
  field: PictureField,
  form: Pick<StateHolder<F>, 'get' | 'patch' | 'watch'>,
  key: K,
) {
  const show = () => {
    const picture = form.get()[key]
    if (picture !== field.read()) field.set(picture)
  }
  show()
  field.state.watch(() => {
    const picture = field.read()
    if (picture !== form.get()[key]) form.patch({ [key]: picture } as Partial<F>)
  })
  form.watch(show)
}
