import { openFileShelf } from '@/platform/fileShelf'

/** Pictures that the user has cut for the phone. They never leave the device. */
export interface PictureShelf {
  /** Answers the name under which it lies there: a new one for each picture. */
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
