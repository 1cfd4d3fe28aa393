import type { ChatRestriction, SafetyNotice } from './accountWarnings'

/**
 * Dialogs that an answer of the service can demand on any page. Core only says that one is needed. The upper layers set
 * the functions that show them when the app starts: `prompts.bindPhone = showPhoneBindingPrompt`. These also make sure
 * that the same dialog isn't shown twice in a row.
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
