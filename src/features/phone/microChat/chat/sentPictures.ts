import { resolveMediaUrl } from '@/core/media/addresses'

/** By their address at the service, pictures that were sent from here: they needn't come back to be seen. */
const previews = new Map<string, string>()

export const keepPreview = (imageUrl: string, preview: string) => void previews.set(resolveMediaUrl(imageUrl), preview)

export const pictureToShow = (imageUrl = ''): string => previews.get(resolveMediaUrl(imageUrl)) ?? imageUrl
