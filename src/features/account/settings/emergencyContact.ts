/*
 * Holds the state behind the form for one emergency contact: the loaded contact, the edited fields
 * and the progress of saving or deleting. Loading fills the fields from the service and then lays
 * unsaved input from earlier over them. Saving and deleting first call the service and change
 * `stored` after it has answered, so a failure leaves the user's input as it was. The kept work is
 * the difference between `stored` and the fields, which is why `stored` has to be current before
 * that work is updated.
 */
import { stateHolder } from '@/core/holders'
import { ComplianceFeatureUnavailable } from '@/core/refusals'
import type { Page } from '@/core/router'
import { joinKept, writeChanges } from '@/shared/formChanges'
import { keepWork } from '@/shared/keptWork'
import { createRestoredWork } from '@/shared/restoredWork'
import { mustWaitForSending, showToast, tellFailure } from '@/ui/feedback'
import { deleteEmergencyContact, type EmergencyContact, fetchEmergencyContact, saveEmergencyContact } from './api'

const OTHER = '其他'
export const RELATIONS = ['父母', '伴侣', '兄弟姐妹', '朋友', OTHER] as const
export type Relation = (typeof RELATIONS)[number]

export interface ContactForm {
  readonly name: string
  readonly phone: string
  readonly relation: Relation
  /** The user's own text for "其他". */
  readonly detail: string
}

interface ContactState extends ContactForm {
  readonly status: 'loading' | 'ready' | 'unavailable' | 'error'
  /** The contact that the service has. */
  readonly stored: EmergencyContact | undefined
  readonly errorText: string
  readonly saving: boolean
  readonly deleting: boolean
}

/** Accepts digits with spaces, "+" and "-" between them. */
export function isValidContactPhone(text: string): boolean {
  // The pattern limits the characters and the length, but separators count there too, so digits
  // are counted apart: "12-34" has five characters and passes the pattern, but its four digits are
  // too few.
  const digits = text.replace(/\D/g, '').length
  return /^[0-9+\-\s]{5,24}$/.test(text.trim()) && digits >= 5 && digits <= 20
}

function formFor(contact: EmergencyContact | undefined): ContactForm {
  const [name, phone] = [contact?.name ?? '', contact?.phone ?? '']
  const relation = contact?.relation.trim() || RELATIONS[0]
  const offered = RELATIONS.find((one) => one === relation)
  // A relation that isn't on the list becomes "其他" with its text as the detail: "表姐" gives
  // relation "其他" and detail "表姐". A blank or absent relation gives "父母".
  return { name, phone, relation: offered ?? OTHER, detail: offered ? '' : relation }
}

/** The form as it is sent, to compare it with the saved contact. */
const tidy = ({ name, phone, relation, detail }: ContactForm): ContactForm => ({
  name: name.trim(),
  phone: phone.trim(),
  relation,
  detail: relation === OTHER ? detail.trim() : '',
})

/**
 * If the detail is blank, "其他" itself is sent, so the relation is never empty.
 */
const relationToSend = ({ relation, detail }: ContactForm): string => (relation === OTHER && detail.trim()) || relation

/** `confirm` asks the user before the contact is deleted. */
export function createEmergencyContact(page: Pick<Page, 'alive' | 'onClose'>, confirm: () => Promise<boolean>) {
  const state = stateHolder<ContactState>({
    ...formFor(undefined),
    status: 'loading',
    stored: undefined,
    errorText: '',
    saving: false,
    deleting: false,
  })
  const restored = createRestoredWork()
  const kept = keepWork(page, {
    name: () => 'emergencyContact',
    state,
    write: () => writeChanges(formFor(state.get().stored), tidy(state.get())),
  })
  const isBusy = () => state.get().saving || state.get().deleting

  async function load() {
    state.patch({ status: 'loading' })
    try {
      const stored = await fetchEmergencyContact()
      const saved = formFor(stored)
      // The saved values are in the state before the kept work is awaited, so a failure to read
      // that work still leaves a filled form.
      state.patch({ ...saved, stored })
      const unsaved = joinKept<ContactForm>(await kept.start().catch(() => undefined), saved)
      // The offered callback puts the saved values back over the restored input.
      if (unsaved) restored.offer(() => state.patch(saved))
      state.patch({ ...unsaved, status: 'ready' })
    } catch (error) {
      state.patch({ status: error instanceof ComplianceFeatureUnavailable ? 'unavailable' : 'error' })
    }
  }

  return {
    state,
    restored,
    load,
    edit: (change: Partial<ContactForm>) => state.patch(change),

    mayLeave(): boolean {
      if (mustWaitForSending(isBusy())) return false
      void kept.tellUnsaved()
      return true
    },

    async save() {
      const form = state.get()
      const [name, phone] = [form.name.trim(), form.phone.trim()]
      if (isBusy()) return
      if (!name) return state.patch({ errorText: '请填写联系人称呼' })
      if (!isValidContactPhone(phone)) return state.patch({ errorText: '请填写正确的电话号码' })
      state.patch({ saving: true, errorText: '' })
      restored.close()
      try {
        // Built from the form as it was when saving began, so `stored` matches what was sent even
        // if the user types during the request.
        const stored = { name, phone, relation: relationToSend(form) }
        await saveEmergencyContact(stored)
        state.patch({ stored })
        void kept.update()
        if (page.alive) showToast('紧急联系人已保存')
      } catch (error) {
        if (error instanceof ComplianceFeatureUnavailable) state.patch({ status: 'unavailable' })
        else tellFailure(error, '保存失败，请稍后再试', (errorText) => state.patch({ errorText }))
      } finally {
        state.patch({ saving: false })
      }
    },

    async remove() {
      // The dialog can stay open for long, so the page and the busy flags are checked again after
      // the answer.
      if (isBusy() || !(await confirm()) || !page.alive || isBusy()) return
      state.patch({ deleting: true })
      try {
        await deleteEmergencyContact()
        state.patch({ ...formFor(undefined), stored: undefined, errorText: '' })
        restored.close()
        void kept.update()
        if (page.alive) showToast('已删除')
      } catch (error) {
        if (page.alive) tellFailure(error, '删除失败，请稍后再试', showToast)
      } finally {
        state.patch({ deleting: false })
      }
    },
  }
}
