import type { CSSProperties } from 'react'
import { steadyColor } from '@/ui/steadyColor'
import { graphemes } from '@/ui/text/graphemes'

const TINTS = ['#3dffc0', '#6c63ff', '#ff6b9d', '#ffb347', '#4ecdc4', '#ff8b6b']

/** A voice has the same color everywhere on the page. */
export const voiceTint = (voiceId: string) => ({ '--tint': steadyColor(voiceId, TINTS) }) as CSSProperties

export const voiceInitial = (name: string) => graphemes(name)[0] ?? '?'
