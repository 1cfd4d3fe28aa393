import { createStore, del, get, keys, set } from 'idb-keyval'

/** Pictures that the user has cut for the phone. They never leave the device. */
export interface PictureShelf {
  /** Answers the name under which it lies there: a new one for each picture. */
  add(picture: Blob): Promise<string>
  find(name: string): Promise<Blob | undefined>
  names(): Promise<string[]>
  remove(name: string): Promise<void>
}

/** Preferences are too small for pictures, and other stores want https. */
function openPictureShelf(): PictureShelf {
  let shelf: ReturnType<typeof createStore> | undefined
  const open = () => {
    shelf ??= createStore('simulated_phone', 'wallpapers')
    return shelf
  }
  return {
    async add(picture) {
      const name = `wallpaper_${Date.now()}.jpg`
      await set(name, picture, open())
      return name
    },
    find: async (name) => get<Blob>(name, open()),
    names: async () => keys<string>(open()),
    remove: async (name) => del(name, open()),
  }
}

export const ownPictures = openPictureShelf()
