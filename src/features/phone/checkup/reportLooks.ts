import type { IconName } from '@/ui/Icon'

export interface ReportLook {
  readonly accent: string
  readonly icon: IconName
}

const LOOKS = new Map<string, ReportLook>(
  Object.entries({
    LOCATION: { accent: '#2a9d78', icon: 'place' },
    MESSAGES: { accent: '#397fc6', icon: 'chat_bubble' },
    CALLS: { accent: '#e06b47', icon: 'call' },
    ACTIVITY: { accent: '#8b64c7', icon: 'insights' },
  }),
)
const PLAIN: ReportLook = { accent: '#52717a', icon: 'summarize' }

/** The color and the icon of a type of reports, for lists and sheets. */
export const reportLookOf = (type: string): ReportLook => LOOKS.get(type) ?? PLAIN
