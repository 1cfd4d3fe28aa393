export interface FilePick {
  /** What to offer, as the `accept` of a file input: "image/*", "video/mp4,video/quicktime", ".json" */
  accept: string
  many?: boolean
  /** Opens the rear camera instead of the gallery, where the device has one. */
  camera?: boolean
}

/** Lets the user choose files; an empty list when the choice was given up. Call it in answer to a tap. */
export function pickFiles({ accept, many = false, camera = false }: FilePick): Promise<File[]> {
  return new Promise((resolve) => {
    const input = document.createElement('input')
    input.type = 'file'
    input.accept = accept
    input.multiple = many
    if (camera) input.setAttribute('capture', 'environment')
    // in the document, because some web views lose the result when the input is garbage-collected
    input.hidden = true
    document.body.append(input)
    const finish = () => {
      input.remove()
      resolve([...(input.files ?? [])])
    }
    input.addEventListener('change', finish, { once: true })
    input.addEventListener('cancel', finish, { once: true })
    input.click()
  })
}

export const pickFile = async (options: Omit<FilePick, 'many'>): Promise<File | undefined> =>
  (await pickFiles(options))[0]
