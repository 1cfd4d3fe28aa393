/** The page where a number is bound belongs to the sign-in feature, which puts its opener in here at start. */
export const phoneBindingPage = {
  open: async (_force: boolean): Promise<boolean> => false,
}
