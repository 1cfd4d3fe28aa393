import { useEffect } from 'react'
import { stateHolder, useHolder } from '@/core/holders'
import { resolveMediaUrl } from '@/core/media/addresses'
import { readWithFiles, writeWithFiles } from '@/shared/keptFiles'

/*
 * Pictures that were sent from here needn't come back to be seen. Until the service has one the device keeps the file, and
 * its message has a name in place of an address: so what failed is still there after a restart.
 */

/** By address or name. */
const previews = stateHolder<ReadonlyMap<string, string>>(new Map())

const isName = (address: string) => address.startsWith('{')
const keyOf = (address: string) => (isName(address) ? address : resolveMediaUrl(address))
const show = (address: string, preview: string) => previews.set((known) => new Map(known).set(keyOf(address), preview))

/** Answers its name, which `dropFiles` takes when nothing shows it any longer. */
export function keepPicture(file: File): string {
  const name = writeWithFiles(file)
  show(name, URL.createObjectURL(file))
  return name
}

/** The service has it now. */
export const notePictureAddress = (name: string, imageUrl: string) => show(imageUrl, pictureToShow(name))

export const pictureToShow = (address: string): string =>
  previews.get().get(keyOf(address)) ?? (isName(address) ? '' : address)

async function recall(name: string) {
  const file = await readWithFiles(name)
  if (file instanceof File) show(name, URL.createObjectURL(file))
}

/** What an `<img>` can show; empty for a picture that is gone. */
export function usePictureToShow(address: string): string {
  const shown = useHolder(previews, () => pictureToShow(address))
  useEffect(() => {
    if (isName(address) && !pictureToShow(address)) recall(address).catch(console.debug)
  }, [address])
  return shown
}
