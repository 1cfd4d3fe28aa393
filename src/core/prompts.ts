import type { ChatRestriction, SafetyNotice } from './accountWarnings'

/**
 * Dialogs that an answer of the service can demand on any page. Core only says that they are due; the upper
 * layers put their functions in at start: `prompts.bindPhone = showPhoneBindingPrompt`. They also see to it
 * that the same thing isn't shown twice in a row.
 */
export interface Prompts {
  /** A phone number must be bound first. */
  bindPhone(message: string): unknown
  restriction(restriction: ChatRestriction): unknown
  safety(notice: SafetyNotice): unknown
}

export const prompts: Prompts = {
  bindPhone() {},
  restriction() {},
  safety() {},
}
