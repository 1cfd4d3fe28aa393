/*
 * Tests the profile editor without its page: uploads, checks before saving, kept content and
 * changes from another device. `openEditor` goes through the same steps as the page, with the
 * picking, cropping and uploading of pictures replaced. Each test then acts on the editor and
 * looks at its state or at the requests that the service has seen.
 */
import { afterEach, expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { devicePrefs } from '@/platform/prefs'
import { findLeftWork } from '@/shared/keptWork'
import { userProfile } from '@/shared/people/userProfile'
import { createProfileEditor, openProfileFields } from './profileEditor'

const app = runTestService()
const opened: (() => void)[] = []
// `splice(0)` also empties the array, so no form is closed again after a later test. The forms
// must be closed before the stored values are removed; otherwise a late write could leave content
// for the next test.
afterEach(async () => {
  for (const leave of opened.splice(0)) leave()
  // wait until the closed forms have stored their content
  await findLeftWork('profile')
  for (const key of await devicePrefs.keys()) await devicePrefs.remove(key)
})

async function openEditor() {
  await userProfile.refresh()
  const profile = userProfile.state.get().value
  if (!profile) throw new Error('no profile')
  // Each upload stays pending until a test calls its entry here with an address, so the test
  // decides when the answer comes.
  const uploads: ((url: string) => void)[] = []
  // This page never closes by itself. Tests leave through `kept.close`, which the real page would
  // call when it closes.
  const page = { alive: true, onClose: () => () => {} }
  const file = new File(['pixels'], 'face.jpg')
  const kept = await openProfileFields(profile)
  opened.push(kept.close)
  const editor = createProfileEditor(page, profile, kept, {
    pickImage: async () => file,
    cropImage: async () => file,
    uploadImage: () => new Promise((done) => uploads.push(done)),
    openAddress: () => 'blob:new',
    closeAddress: () => {},
  })
  return { editor, uploads, profile, leave: kept.close }
}

const saves = () => app.service.seen.filter(({ path }) => path === '/user/editUser').map(({ body }) => body)

test('text that is typed during an upload is kept, and saved together with the new picture', async () => {
  const { editor, uploads, profile } = await openEditor()
  const chosen = editor.avatar.choose()
  // The upload begins some time after `choose`, so the test waits until there is one to answer.
  await expect.poll(() => uploads.length).toBe(1)
  editor.change({ userName: ' 晚风有信来 ' })
  editor.change({ introduction: '第一行\n第二行' })
  expect([editor.isUploading(), await editor.save(), editor.state.get().errorText]).toEqual([
    true,
    false,
    '图片还在上传中，请稍后再保存',
  ])
  uploads[0]?.('https://pictures.example/new.jpg')
  await chosen
  expect(editor.fields.get().userName).toBe(' 晚风有信来 ')
  // Of two saves at once only the first is sent; the second gives false. The name is trimmed in
  // the request, though the field has kept its spaces.
  expect(await Promise.all([editor.save(), editor.save()])).toEqual([true, false])
  expect(saves()).toEqual([
    {
      user_name: '晚风有信来',
      user_introduce: '第一行\n第二行',
      avatar_url: 'https://pictures.example/new.jpg',
      background_url: profile.backgroundUrl,
    },
  ])
})

// Spaces alone count as an empty name, and 21 characters are one more than allowed. The typed name
// stays in the form, so that the user can correct it.
test.each([
  ['   ', '昵称不能为空'],
  ['一'.repeat(21), '昵称不能超过20个字符'],
  ['官方小助手', '昵称里不能有“官方”'],
])('the name %j is not saved, and the form shows the reason', async (name, reason) => {
  const { editor } = await openEditor()
  editor.change({ userName: name })
  expect([await editor.save(), editor.fields.get(), editor.state.get()]).toMatchObject([
    false,
    { userName: name },
    { errorText: reason, saving: false },
  ])
})

// The empty picture address must not stop a save that only changes the name.
test('a user without a picture can change their name', async () => {
  const person = app.service.state.people.get('20001')
  if (person) person.avatarUrl = ''
  const { editor } = await openEditor()
  editor.change({ userName: '阿木' })
  expect([await editor.save(), person?.name]).toEqual([true, '阿木'])
})

test('text that is changed back counts as unchanged, but a newly chosen picture is always a change', async () => {
  const { editor, uploads, profile } = await openEditor()
  editor.change({ userName: '别的名字' })
  expect(editor.isChanged()).toBe(true)
  editor.change({ userName: profile.userName })
  expect(editor.isChanged()).toBe(false)
  const chosen = editor.background.choose()
  await expect.poll(() => uploads.length).toBe(1)
  // The upload gives the address that the profile already has. Comparing addresses would find no
  // difference, but the choice itself counts.
  uploads[0]?.(profile.backgroundUrl)
  await chosen
  expect(editor.isChanged()).toBe(true)
})

test('unsaved text and pictures are restored when the editor opens again, until the user discards them', async () => {
  const first = await openEditor()
  first.editor.change({ introduction: '写到一半' })
  void first.editor.avatar.choose()
  await expect.poll(() => first.uploads.length).toBe(1)
  first.leave()
  // The first upload never gets an answer. The second editor still shows the chosen picture and
  // starts an upload of its own, which is why `uploads` has one entry.
  const { editor, uploads, profile } = await openEditor()
  expect([editor.fields.get().introduction, editor.avatar.state.get().shown]).toEqual(['写到一半', 'blob:new'])
  expect(uploads).toHaveLength(1)
  // Undoing drops the restored text and picture together, so the avatar is the loaded one again.
  editor.restored.undo()
  expect([editor.isChanged(), editor.avatar.read()]).toEqual([false, profile.avatarUrl])
})

test('saving keeps the changes that another device has saved meanwhile', async () => {
  const person = app.service.state.people.get('20001')
  if (!person) throw new Error('nobody')
  const first = await openEditor()
  first.editor.change({ introduction: '这边写的' })
  first.leave()
  person.name = '那边起的'
  const { editor } = await openEditor()
  // The name changed between the two openings, but the picture changes only now, after the profile
  // was loaded. Each save sends all four values, so the editor needs the newest ones for whatever
  // wasn't edited here; otherwise it would put the old picture back.
  person.avatarUrl = 'https://pictures.example/there.jpg'
  expect(await editor.save()).toBe(true)
  expect(saves().at(-1)).toMatchObject({
    user_name: '那边起的',
    user_introduce: '这边写的',
    avatar_url: 'https://pictures.example/there.jpg',
  })
})
