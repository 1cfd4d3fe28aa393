import { openFileShelf } from '@/platform/fileShelf'

/** The pictures that the user has chosen as wallpapers. They never leave the device. */
export interface PictureShelf {
  /** Returns the name of the stored picture. Each picture gets a new one. */
  add(picture: Blob): Promise<string>
  find(name: string): Promise<Blob | undefined>
  names(): Promise<string[]>
  remove(name: string): Promise<void>
}

const shelf = openFileShelf('simulated_phone', 'wallpapers')

export const ownPictures: PictureShelf = {
  ...shelf,
  async add(picture) {
    const name = `wallpaper_${Date.now()}.jpg`
    await shelf.put(name, picture)
    return name
  },
}
