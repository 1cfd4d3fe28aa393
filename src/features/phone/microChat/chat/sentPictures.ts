import { useEffect } from 'react'
import { stateHolder, useHolder } from '@/core/holders'
import { resolveMediaUrl } from '@/core/media/addresses'
import { readWithFiles, writeWithFiles } from '@/shared/keptFiles'

/* Shows sent pictures from the device instead of loading them from the service. Until the service has a picture, the
   device stores the file, and the message contains a name instead of a URL. So a failed message still has its
   picture after a restart. */

/** Object URLs of the pictures, by their URL at the service or their name. */
const previews = stateHolder<ReadonlyMap<string, string>>(new Map())

const isName = (address: string) => address.startsWith('{')
const keyOf = (address: string) => (isName(address) ? address : resolveMediaUrl(address))
const show = (address: string, preview: string) => previews.set((known) => new Map(known).set(keyOf(address), preview))

/** Stores a picture and returns its name. When no message needs it any more, call `dropFiles` with this name. */
export function keepPicture(file: File): string {
  const name = writeWithFiles(file)
  show(name, URL.createObjectURL(file))
  return name
}

/** Called when the service has the picture, which is then also known by its URL. */
export const notePictureAddress = (name: string, imageUrl: string) => show(imageUrl, pictureToShow(name))

export const pictureToShow = (address: string): string =>
  previews.get().get(keyOf(address)) ?? (isName(address) ? '' : address)

async function recall(name: string) {
  const file = await readWithFiles(name)
  if (file instanceof File) show(name, URL.createObjectURL(file))
}

/** Returns a URL for an `<img>`, or an empty text if the picture is lost. */
export function usePictureToShow(address: string): string {
  const shown = useHolder(previews, () => pictureToShow(address))
  useEffect(() => {
    if (isName(address) && !pictureToShow(address)) recall(address).catch(console.debug)
  }, [address])
  return shown
}
