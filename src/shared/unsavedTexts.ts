import { perUser } from '@/core/perUser'

/** What was typed into a sheet or page and never saved, for when that is opened again: closed too soon, or the saving failed. */
export const unsavedTexts = perUser(() => {
  const texts = new Map<string, string>()
  return {
    read: (place: string): string | undefined => texts.get(place),
    keep: (place: string, text: string) => void texts.set(place, text),
    drop: (place: string) => void texts.delete(place),
  }
})
