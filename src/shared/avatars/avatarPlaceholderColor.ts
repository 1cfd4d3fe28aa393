import { steadyColor } from '@/ui/steadyColor'

const colors = ['#3d3566', '#2f4a66', '#2f5a54', '#5a4a2f', '#663d4d', '#4d3d66', '#3a5238', '#5c4036']

/** The color behind a picture while it loads. */
export const avatarPlaceholderColor = (pictureUrl: string): string => steadyColor(pictureUrl, colors)
