import { expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { userProfile } from '@/shared/people/userProfile'
import { createProfileEditor } from './profileEditor'

const app = runTestService()

async function openEditor() {
  await userProfile.refresh()
  const profile = userProfile.state.get().value
  if (!profile) throw new Error('no profile')
  const uploads: ((url: string) => void)[] = []
  const page = { alive: true, onClose: () => () => {} }
  const file = new File(['pixels'], 'face.jpg')
  const editor = createProfileEditor(page, profile, {
    pickImage: async () => file,
    cropImage: async () => file,
    uploadImage: () => new Promise((done) => uploads.push(done)),
    openAddress: () => 'blob:new',
    closeAddress: () => {},
  })
  return { editor, uploads, profile }
}

const saves = () => app.service.seen.filter(({ path }) => path === '/user/editUser').map(({ body }) => body)

test('what was typed during an upload survives its end, and is saved with the new picture', async () => {
  const { editor, uploads, profile } = await openEditor()
  const chosen = editor.avatar.choose()
  await expect.poll(() => uploads.length).toBe(1)
  editor.setUserName(' 晚风有信来 ')
  editor.setIntroduction('第一行\n第二行')
  expect([editor.isUploading(), await editor.save(), editor.state.get().errorText]).toEqual([
    true,
    false,
    '图片还在上传中，请稍后再保存',
  ])
  uploads[0]?.('https://pictures.example/new.jpg')
  await chosen
  expect(editor.state.get().userName).toBe(' 晚风有信来 ')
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

test.each([
  ['   ', '昵称不能为空'],
  ['一'.repeat(21), '昵称不能超过20个字符'],
  ['官方小助手', '昵称里不能有“官方”'],
])('%j is not saved, and the form stays with the reason', async (name, reason) => {
  const { editor } = await openEditor()
  editor.setUserName(name)
  expect([await editor.save(), editor.state.get()]).toMatchObject([
    false,
    { userName: name, errorText: reason, saving: false },
  ])
})

test('changed back is unchanged; a picture chosen anew is a change, whatever its address', async () => {
  const { editor, uploads, profile } = await openEditor()
  editor.setUserName('别的名字')
  expect(editor.isChanged()).toBe(true)
  editor.setUserName(profile.userName)
  expect(editor.isChanged()).toBe(false)
  const chosen = editor.background.choose()
  await expect.poll(() => uploads.length).toBe(1)
  uploads[0]?.(profile.backgroundUrl)
  await chosen
  expect(editor.isChanged()).toBe(true)
})
