import { outboxFor } from '@/shared/outbox'

/** Texts that the service hasn't clearly answered. The place is the number, the key the text. */
export const smsOutbox = outboxFor('sms')
