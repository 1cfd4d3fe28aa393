import { useMemo } from 'react'
import { useHolder } from '@/core/holders'
import { appearance } from '../appearance'
import { type ThemeStyle, themeStyleOf } from './themeStyle'

/** How the phone looks now. */
export function useThemeStyle(): ThemeStyle {
  const isClassic = useHolder(appearance.state).value?.isClassic ?? false
  return useMemo(() => themeStyleOf(undefined, isClassic), [isClassic])
}
