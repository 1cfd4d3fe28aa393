import type { StateHolder } from '@/core/holders'
import type { PictureField } from './pictureField'

type Pictures<K extends string> = { readonly [Key in K]: string | File }

/** Keeps a picture field and a field of the form's state in sync, in both directions. */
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
