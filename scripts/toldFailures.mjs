// Finds code that may report a failure twice. When the service asks for a phone number or has restricted the account,
// the app opens a dialog by itself. Code that shows an error message must check that first.
import { parseSync } from 'vite'

const SHOWS = ['showSnack', 'showToast', 'showGameNotice', 'showInAppBanner']
const ASKS = ['tellFailure', 'isFailureTold']
/** Functions that return an error's message. It may always be shown as a part of a page. */
const WORDS = new Set(['apiErrorTextOr', 'apiErrorTextUnless500', 'cleanErrorText'])

const childrenOf = (node) =>
  Object.values(node).flatMap((value) => (Array.isArray(value) ? value : [value]).filter((one) => one?.type))
const holds = (node, test) => test(node) || childrenOf(node).some((child) => holds(child, test))
const isCallOf = (names) => (node) => node.type === 'CallExpression' && names.has(node.callee.name)
const isFunction = ({ type }) => ['FunctionDeclaration', 'FunctionExpression', 'ArrowFunctionExpression'].includes(type)

function listFunctions(program) {
  const found = []
  holds(program, (node) => {
    const { id, init } = node.type === 'VariableDeclarator' ? node : { id: node.id, init: node }
    if (init && isFunction(init) && id?.name) found.push({ name: id.name, code: init })
    return false
  })
  return found
}

/** Adds functions of the file that only pass on their argument, such as `const say = (text) => showSnack(text)`. */
function addWrappers(functions, shows, asks) {
  const namesIn = (nodes) => {
    const names = new Set()
    for (const node of nodes) holds(node, ({ type, name }) => type === 'Identifier' && !names.add(name))
    return names
  }
  for (let before = -1; before !== shows.size + asks.size; ) {
    before = shows.size + asks.size
    for (const { name, code } of functions) {
      const given = namesIn(code.params)
      const handsOn = (node) => isCallOf(shows)(node) && [...namesIn(node.arguments)].some((one) => given.has(one))
      if (holds(code.body, isCallOf(asks))) asks.add(name)
      else if (!code.async && holds(code.body, handsOn)) shows.add(name)
    }
  }
}

/** The lines that report a failure without checking whether the user already knows. */
export function findToldFailures(file, text) {
  if (file.endsWith('.css') || (!/\bcatch\b/.test(text) && ![...WORDS].some((name) => text.includes(name)))) return []
  const { program } = parseSync(file, text)
  const [shows, asks] = [new Set(SHOWS), new Set(ASKS)]
  const functions = listFunctions(program)
  addWrappers(functions, shows, asks)
  // functions that show a message on the page, such as `const showNotice = (text) => state.patch({ text })`
  const places = functions.filter(({ name, code }) => !code.async && /^(show|tell|say)[A-Z]/.test(name))
  const says = isCallOf(new Set([...shows, ...places.map(({ name }) => name)]))
  const lines = new Set()
  const fault = ({ start }) => lines.add(text.slice(0, start).split('\n').length)

  /**
   * `handler` is the error handler that contains `node`, if any; `body` is the body of the innermost function around
   * it.
   */
  const visit = (node, handler, body) => {
    if (isCallOf(shows)(node) && handler && !holds(handler, isCallOf(asks))) fault(node)
    const hasWords =
      says(node) && !asks.has(node.callee.name) && node.arguments.some((one) => holds(one, isCallOf(WORDS)))
    if (hasWords && !(body && holds(body, isCallOf(new Set(['isFailureTold']))))) fault(node)
    const own = isFunction(node) ? node.body : body
    if (node.type === 'CatchClause') return visit(node.body, node.body, own)
    const isCatch = node.type === 'CallExpression' && node.callee.property?.name === 'catch'
    for (const child of childrenOf(node)) visit(child, isCatch && child !== node.callee ? child : handler, own)
  }
  visit(program)
  return [...lines]
}
