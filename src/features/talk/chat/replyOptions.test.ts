/*
 * Checks what the next reply costs, how many memory rounds it asks for, and which choices survive
 * a reload or a change of user. The price tests put a model straight into the holders, while the
 * later ones go through the test service and storage. The holders belong to their modules and
 * outlive a test, so each test must leave them reset.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { session } from '@/core/session'
import { runTestService } from '@/core/testKit'
import { secureStore } from '@/platform/secureStore'
import { parseChatModel } from '@/shared/models'
import { aiPricing, parseAiPricing } from '@/shared/pricing'
import { chatModels, chatModelsStatus, pickModel, refreshChatModels, selectedModelId } from './chatModels'
import { loadChatPreferences, parseLongMemoryPreference, saveLongMemorySettings } from './chatPreferences'
import {
  longMemory,
  longReply,
  memoryRoundsForSend,
  replyEnergyCost,
  thinkingEnabled,
  tokenBilled,
} from './replyOptions'

const app = runTestService()
afterEach(() => {
  for (const holder of [chatModels, chatModelsStatus, selectedModelId, aiPricing, longReply]) holder.reset()
  longMemory.clear()
  thinkingEnabled.clear()
  tokenBilled.clear()
})

/**
 * Makes this model the whole list and selects it, without asking the service.
 */
const useModel = (source: Record<string, unknown>) => {
  const model = parseChatModel(source)
  chatModels.set([model])
  selectedModelId.set(model.id)
}
const memory = (text: string) => longMemory.of('1').set(parseLongMemoryPreference(text))

test('a reply costs more with thinking and extra length, and has no fixed price if it is billed by tokens', () => {
  // With no model selected, the price falls back to 1.
  expect(replyEnergyCost('1')).toBe(1)
  useModel({ id: '4', cost_per_msg: 2 })
  aiPricing.set(parseAiPricing({ thinkingMultiplier: 3 }))
  thinkingEnabled.of('4').set(true)
  longReply.set(true)
  // 2 for the model, times 3 for thinking, times 2 for the extra length gives 12. Thinking is
  // stored by model id, so it has to be set for "4", not for the agent.
  expect([replyEnergyCost('1'), tokenBilled.of('1').get()]).toEqual([12, false])

  const told = vi.fn()
  const stop = tokenBilled.of('1').watch(told)
  useModel({ id: '5', billingMode: 'TOKEN' })
  // `useModel` changes two holders, but the watcher is told once, with the new value.
  expect([replyEnergyCost('1'), told.mock.calls]).toEqual([undefined, [[true]]])
  stop()
})

// The text holds enabled, rounds and limit. 500 is clamped to the maximum of 100, and missing
// rounds become the default of 50. Without a limit the result is 0, whatever the rounds say.
// "true" doesn't switch anything on, only "1" does.
test.each([
  ['1:500:1', true, 100],
  ['1::1', true, 50],
  ['1:40:0', true, 0],
  ['0:40:1', true, undefined],
  ['true:40:true', true, undefined],
  ['1:40:1', false, undefined],
])(
  'with the memory setting "%s" and model support %s, the requested memory rounds are %s',
  (text, longMemorySupported, rounds) => {
    useModel({ id: '2', longMemorySupported })
    memory(text)
    expect(memoryRoundsForSend('1')).toBe(rounds)
    // 0 rounds still means long memory and so billing by tokens. Only undefined means neither.
    expect(tokenBilled.of('1').get()).toBe(rounds !== undefined)
  },
)

test('the chosen model survives a reload, but the next user of the device starts without it', async () => {
  const stored = new Map<string, string>()
  const getItem = (key: string) => stored.get(key) ?? null
  vi.stubGlobal('sessionStorage', { getItem, setItem: (key: string, value: string) => stored.set(key, value) })
  /** As after a reload of the page. */
  const restart = async () => {
    // Forgets the choice in memory, so that the refresh can get it only from the storage.
    selectedModelId.reset()
    await refreshChatModels()
    return selectedModelId.get()
  }
  pickModel(parseChatModel({ id: '4', has_access: true }))
  await vi.waitFor(() => expect(stored.size).toBe(1))
  expect(await restart()).toBe('4')
  // Putting the old entries back after the change of user shows that a stored choice isn't applied
  // to somebody else.
  const kept = [...stored]
  await session.saveUserId('20002')
  // no code of the chat clears anything if the chat wasn't opened between the reload and the sign-out
  for (const [key, value] of kept) stored.set(key, value)
  expect(await restart()).toBe('1')
  vi.unstubAllGlobals()
})

test('the latest refresh of the models is used, and a failed refresh keeps the list', async () => {
  const fault = app.service.faults.add({
    path: '/model/getAiList',
    times: 1,
    delay: 50,
    refuse: { code: 200, data: [{ id: 'old' }] },
  })
  const slow = refreshChatModels()
  // The second refresh must not start before the first has reached the service, or the fault might
  // hit the wrong request.
  await vi.waitFor(() => expect(app.service.seen).toHaveLength(1))
  // Removes the fault, so the second refresh gets the normal list at once.
  fault()
  await refreshChatModels()
  // The slow answer arrives last, but its "old" model must not replace the newer list.
  await slow
  const models = chatModels.get()
  expect([models.map(({ id }) => id), selectedModelId.get()]).toEqual([['1', '2', '4', '5', '6'], '1'])
  app.service.faults.add({ path: '/model/getAiList', refuse: { code: 500 } })
  await refreshChatModels()
  expect([chatModels.get(), chatModelsStatus.get()]).toEqual([models, 'error'])
})

test('each user of the device has their own settings for long memory and thinking', async () => {
  const settings = { enabled: true, rounds: undefined, limitRounds: false }
  await saveLongMemorySettings('10001', settings)
  thinkingEnabled.of('1').set(true)
  // Loads the stored settings for the current user before reading the holders.
  const read = async () => {
    await loadChatPreferences('10001')
    return [longMemory.of('10001').get().enabled, thinkingEnabled.of('1').get()]
  }
  expect(await read()).toEqual([true, true])
  await app.signIn('20003')
  expect(await read()).toEqual([false, false])
  // Saved as user 20003, this must not overwrite what 20001 has saved for the same agent.
  await saveLongMemorySettings('10001', { ...settings, limitRounds: true, enabled: false })
  await app.signIn('20001')
  // Long memory comes back from the storage. Thinking was only set in its holder, which a change
  // of user resets.
  expect(await read()).toEqual([true, false])

  // the format of earlier versions
  await secureStore.write('chat_long_memory_10002', '1::0')
  // The owner stands in an entry of its own, so the old setting applies to 20001 and not to 20003.
  await secureStore.write('chat_long_memory_user_10002', '20001')
  const readOld = async () => {
    await loadChatPreferences('10002')
    return longMemory.of('10002').get().enabled
  }
  expect(await readOld()).toBe(true)
  await app.signIn('20003')
  expect(await readOld()).toBe(false)
})
