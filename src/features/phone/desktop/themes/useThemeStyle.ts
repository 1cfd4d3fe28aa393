import { useMemo } from 'react'
import { useHolder, useLoaded } from '@/core/holders'
import { appearance } from '../appearance'
import { findEquipped } from './phoneTheme'
import { type ThemeStyle, themeStyleOf } from './themeStyle'
import { themes } from './themes'

/** What the phone wears; nothing while that isn't known. */
export const useEquippedTheme = () => findEquipped(useLoaded(themes).value)

/** How the phone looks now. */
export function useThemeStyle(): ThemeStyle {
  const theme = useEquippedTheme()
  const isClassic = useHolder(appearance.state).value?.isClassic ?? false
  return useMemo(() => themeStyleOf(theme, isClassic), [theme, isClassic])
}
