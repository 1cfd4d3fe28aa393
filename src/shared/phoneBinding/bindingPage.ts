/**
 * Opens the page for binding a number. The sign-in feature sets this function at the start, because shared code can't
 * import from features.
 */
export const phoneBindingPage = {
  open: async (_force: boolean): Promise<boolean> => false,
}
