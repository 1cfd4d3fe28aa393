/*
 * Gives components the style of the equipped theme, combined with the user's choice of the classic
 * desktop.
 */
import { useMemo } from 'react'
import { useHolder, useLoaded } from '@/core/holders'
import { appearance } from '../appearance'
import { findEquipped } from './phoneTheme'
import { type ThemeStyle, themeStyleOf } from './themeStyle'
import { themes } from './themes'

/** Undefined if there is none, or until the themes are loaded. */
export const useEquippedTheme = () => findEquipped(useLoaded(themes).value)

export function useThemeStyle(): ThemeStyle {
  const theme = useEquippedTheme()
  const isClassic = useHolder(appearance.state).value?.isClassic ?? false
  // Returns the same object until the theme or the flag changes, so it can serve as a dependency
  // of other hooks.
  return useMemo(() => themeStyleOf(theme, isClassic), [theme, isClassic])
}
