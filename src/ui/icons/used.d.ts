/** Made by `scripts/usedIcons.ts` from the names in the sources. */
declare module 'virtual:used-icons' {
  const icons: Partial<Record<string, string>>
  export default icons
}
