/** The app update puts its own in here: it answers the way to offer a newer version, when there is one. */
export const versionCheck = {
  find: async (): Promise<(() => Promise<unknown>) | undefined> => undefined,
}
