/*
 * Runs the relation editor against a test service and checks what it shows after saving, deleting
 * and failing. Most tests open an editor, remember its labels, add faults to the service and
 * compare the labels afterwards. The faults refuse requests, delay them or lose their answers, so
 * the tests can tell a relation that was never added from one whose answer is missing. The last
 * test needs no editor and covers the reading of graphs and colors.
 */
import { beforeEach, expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { snackSlot } from '@/ui/feedback/slots'
import { createRelationEditor } from './relationEditor'
import { readRelationGraph, relationColor } from './relationGraph'

const app = runTestService()
beforeEach(() => snackSlot.clear())

/**
 * The editor starts loading when it is created, so this waits for the end of that. labels reads
 * the state at each call and therefore shows later changes.
 */
async function openEditor() {
  const editor = createRelationEditor('10001')
  await expect.poll(() => editor.state.get().loading).toBe(false)
  const labels = () => editor.state.get().graph?.edges.map(({ label }) => label)
  return { editor, labels }
}

/**
 * It has no id, so save treats it as a new relation and goes through add.
 */
const draft = { fromAgentId: '10001', toAgentId: '10037', label: '邻居', directed: false, colorIndex: 3 }
const requests = (method: string) => app.service.seen.filter((request) => request.method === method).length

test('a saved relation is shown without loading the graph again, and two taps save it once', async () => {
  const { editor, labels } = await openEditor()
  const before = labels() ?? []
  // Every load of the graph fails from here on, so the new label can only come from the answer to
  // the save.
  app.service.faults.add({ path: '/agent-relation/agent/*', refuse: { code: 500 } })
  // The first save sets busy before it waits for anything, so the second finds it set and returns
  // false without a request.
  expect(await Promise.all([editor.save(draft), editor.save(draft)])).toEqual([true, false])
  expect([labels(), snackSlot.get()?.text, requests('POST')]).toEqual([[...before, '邻居'], '已保存', 1])
  expect(app.service.seen.at(-1)?.body).not.toHaveProperty('id')
})

test('the graph still centres on this agent after a relation between two others was saved', async () => {
  const { editor, labels } = await openEditor()
  const before = labels() ?? []
  // This relation starts at 10013, so the editor loads the graph of 10001 again instead of showing
  // the answer.
  await editor.save({ ...draft, fromAgentId: '10013' })
  expect([editor.state.get().graph?.focusAgentId, labels()]).toEqual(['10001', [...before, '邻居']])
})

test('saving and deleting a relation succeed without duplicates if the answers get lost', async () => {
  const { editor, labels } = await openEditor()
  const before = labels() ?? []
  // The relation is stored, but the editor has to find it in the graph: an edge with an unknown id
  // and the same five fields as the draft.
  app.service.faults.add({ path: '/agent-relation/edge', times: 1, loseAnswer: true })
  expect([await editor.save(draft), labels()]).toEqual([true, [...before, '邻居']])
  const added = editor.state.get().graph?.edges.at(-1)
  // If deleting is repeated and the relation is already gone, remove loads the graph and counts
  // this as success.
  app.service.faults.add({ path: '/agent-relation/edge/*', times: 1, loseAnswer: true })
  expect([await editor.remove({ id: added?.id ?? '' }), labels()]).toEqual([true, before])
})

test('after a lost answer, saving the edited relation updates it instead of adding another', async () => {
  const { editor, labels } = await openEditor()
  const before = labels() ?? []
  app.service.faults.add({ path: '/agent-relation/edge', times: 1, loseAnswer: true })
  // The look at the graph fails as well, so the editor can't know whether the relation was added
  // and save returns false.
  app.service.faults.add({ path: '/agent-relation/agent/*', times: 1, refuse: { code: 500 } })
  expect(await editor.save(draft)).toBe(false)
  expect([await editor.save({ ...draft, label: '老邻居' }), labels()]).toEqual([true, [...before, '老邻居']])
  await editor.save({ ...draft, label: '同学' })
  expect(labels()).toEqual([...before, '老邻居', '同学'])

  // once the relation has appeared in the list, it isn't changed
  app.service.faults.add({ path: '/agent-relation/edge', times: 1, loseAnswer: true })
  app.service.faults.add({ path: '/agent-relation/agent/*', times: 1, refuse: { code: 500 } })
  await editor.save({ ...draft, label: '债主' })
  // The last relation the editor knows is still '同学', because '债主' was never shown. The graph
  // after this deletion contains '债主', so its id is known and '知己' is added as a new relation.
  await editor.remove({ id: editor.state.get().graph?.edges.at(-1)?.id ?? '' })
  await editor.save({ ...draft, label: '知己' })
  expect(labels()).toEqual([...before, '老邻居', '债主', '知己'])
})

test('a relation that is edited and saved several times without an answer is only added once', async () => {
  const { editor, labels } = await openEditor()
  const before = labels() ?? []
  const graph = '/agent-relation/agent/*'
  // Covers two requests: the first attempt to add the relation and the first attempt to change it.
  app.service.faults.add({ path: '/agent-relation/edge', times: 2, loseAnswer: true })
  app.service.faults.add({ path: graph, times: 1, refuse: { code: 500 } })
  await editor.save(draft)
  // the relation is found, but the answer to its change gets lost
  app.service.faults.add({ path: graph, times: 1, delay: 1 })
  // The delayed answer above serves the first look, and this refusal hits the next one.
  app.service.faults.add({ path: graph, times: 1, refuse: { code: 500 } })
  expect(await editor.save({ ...draft, label: '老邻居' })).toBe(false)
  expect([await editor.save({ ...draft, label: '房东' }), labels()]).toEqual([true, [...before, '房东']])
})

test('a relation that arrives late, or whose correction is refused, is changed instead of adding another', async () => {
  const { editor, labels } = await openEditor()
  const before = labels() ?? []
  app.service.faults.add({ path: '/agent-relation/edge', times: 1, arrivesAfter: 300 })
  await editor.save(draft)
  // The late relation is found and its change is refused. The editor then loads the graph again,
  // which is why '邻居' appears although save returns false.
  app.service.faults.add({ path: '/agent-relation/edge', times: 1, refuse: { code: 400, message: '换个说法' } })
  expect([await editor.save({ ...draft, label: '冤家' }), labels()]).toEqual([false, [...before, '邻居']])
  // The relation is in the known list by now, but its id is still in changing, so it is updated
  // and not added again.
  expect([await editor.save({ ...draft, label: '老邻居' }), labels()]).toEqual([true, [...before, '老邻居']])
})

test('a relation stays if the service refuses to delete it, and deleting it can be tried again', async () => {
  const { editor, labels } = await openEditor()
  const before = labels()
  const [edge] = editor.state.get().graph?.edges ?? []
  if (!edge) throw new Error('no relations')
  app.service.faults.add({ path: '/agent-relation/edge/*', times: 1, refuse: { code: 500, message: '稍后再试' } })
  // A refusal makes the editor load the graph again, and the service's own message is shown.
  expect([await editor.remove(edge), labels(), snackSlot.get()?.text]).toEqual([false, before, '稍后再试'])
  expect(await editor.remove(edge)).toBe(true)
  expect(labels()).toHaveLength((before?.length ?? 0) - 1)
})

test("the editor shows an error if its data can't be loaded, and loading can be tried again", async () => {
  // Only the list of agents is malformed, but both requests are awaited together, so the graph
  // isn't kept either.
  app.service.faults.add({ path: '/agent-relation/selectable', times: 1, refuse: { code: 200, data: {} } })
  const { editor } = await openEditor()
  expect(editor.state.get()).toMatchObject({ graph: undefined, errorText: '智能体列表加载失败' })
  await editor.load()
  expect(editor.state.get()).toMatchObject({ errorText: undefined, selectable: { length: 7 } })
})

test('malformed fields of a relation graph get defaults, and color numbers stay in range', () => {
  // The number 7 becomes the text '7', and 0 counts as visible because only false hides an agent.
  // 2.7 is cut to 2, while the text '2' isn't a number and gives 0.
  const graph = readRelationGraph({
    nodes: [{ modelId: 7, visible: 0 }],
    edges: [{ colorIndex: 2.7 }, { colorIndex: '2' }],
  })
  expect(graph).toMatchObject({
    nodes: [{ agentId: '7', agentName: '未命名', visible: true }],
    edges: [{ colorIndex: 2 }, { colorIndex: 0 }],
    editable: false,
  })
  // Index 9 is limited to 5, the last color, and -1 to 0, the first.
  expect([relationColor(9), relationColor(-1)]).toEqual(['#b86bd6', '#7c6bf5'])
})
