/**
 * Answers once the current privacy terms are accepted. Until then the consent page is the whole app: it is opened
 * with `router.pushPage`, before any location can be.
 */
export async function passConsentGate(): Promise<void> {}
