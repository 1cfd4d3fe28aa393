/** The place of the video behind the user's page. It is saved by itself, and shows nothing until it can be chosen. */
export const BackgroundVideo = (_: { backgroundUrl: string }) => null
