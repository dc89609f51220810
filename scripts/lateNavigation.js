/**
 * A lint rule: after a wait, a page or a question opens only if the user is still where they tapped.
 *
 *   const page = topPage()
 *   const { data } = await addToCart(choice)
 *   if (topPage() === page) await openPage('/pages/users/order_confirm/index', …)
 *
 * Questions get this `page` instead. The rule follows calls within a file. It recognizes imported functions by their
 * names: `open…`. `relaunch` is left out, because it restarts the app after a login has ended.
 */
const OPENER = /^(open[A-Z]\w*|replacePage|switchTab|goBack|navigation\.\w+)$/
const QUESTION = /^(showModal|showActionSheet)$/
const CONTINUATION = /^(then|catch|finally)$/

const getName = ({ type, name, object, property } = {}) =>
  type === 'MemberExpression' && object.name === 'navigation' ? `navigation.${property.name}` : (name ?? '')

/** The call whose promise is continued: `load()` in `load().then(…).catch(…)`. */
const getFirstCall = expression =>
  CONTINUATION.test(expression.callee?.property?.name) ? getFirstCall(expression.callee.object) : expression

/** A question without `page` belongs to the page that is open by then. One without a choice belongs to none. */
const belongsToPage = ({ callee, arguments: [options, page] }) =>
  callee.name === 'showActionSheet'
    ? page !== undefined
    : (options?.properties?.some(({ key }) => key?.name === 'page' || key?.name === 'showCancel') ?? false)

/** Such as `openMap`, which opens no page. */
const isOtherPlatformImport = ({ type, parent } = {}) =>
  type === 'ImportBinding' && /^@\/platform\/(?!pages$)/.test(parent.source.value)

const endsFunction = ({ type, body }) =>
  type === 'BlockStatement' ? body.length > 0 && endsFunction(body.at(-1)) : /^(Return|Throw)Statement$/.test(type)

export default {
  meta: {
    type: 'problem',
    schema: [],
    messages: {
      late: 'The user may be on another page by now. Compare `topPage()` with the page from before the wait, or pass that page to the question.',
    },
  },
  // While ESLint walks through the file, each call is recorded with the state of its function at this point. At the end,
  // when all functions are known, those of the late calls are reported that open something.
  create({ sourceCode, report }) {
    /** Function → its calls. `isLate`: after a wait. `isChecked`: after a look at the top page. */
    const callsOf = new Map()
    /** The functions around the current code, the innermost last. */
    const functions = []
    /** For each `if` around the current code, the state before its branch. */
    const statesBeforeBranch = []
    const setState = state => Object.assign(functions.at(-1), state)

    /** Whether the function runs after a promise. What replaces a failed navigation runs at once. */
    const isContinuation = ({ parent }) =>
      parent?.type === 'CallExpression' &&
      getFirstCall(parent) !== parent &&
      !sourceCode.getText(getFirstCall(parent)).includes('navigation.')

    function findDefinition({ name }, scope) {
      for (let current = scope; current; current = current.upper) {
        const variable = current.set.get(name)
        if (variable) return variable.defs[0]
      }
    }

    /** The calls of a function in this file. The `node` of a parameter is the function around it, not its value. */
    const getCallsOf = ({ type, node } = {}) =>
      type === 'Parameter' ? undefined : (callsOf.get(node) ?? callsOf.get(node?.init))

    /** Whether the call opens a page or a question at once, also by means of functions in this file. */
    function opensSomething(call, callers = []) {
      const { callee } = call
      const name = getName(callee)
      if (QUESTION.test(name)) return !belongsToPage(call)
      const definition = callee.type === 'Identifier' ? findDefinition(callee, sourceCode.getScope(call)) : undefined
      if (isOtherPlatformImport(definition)) return false
      const innerCalls = getCallsOf(definition)
      if (!innerCalls) return OPENER.test(name)
      if (callers.includes(innerCalls)) return false // the functions call one another
      return innerCalls.some(
        ({ call, isLate, isChecked }) => !isLate && !isChecked && opensSomething(call, [...callers, innerCalls]),
      )
    }

    return {
      'Program, :function'(node) {
        const calls = []
        callsOf.set(node, calls)
        functions.push({ calls, isLate: isContinuation(node), isChecked: false })
      },
      'Program, :function:exit': () => functions.pop(),
      'IfStatement > .consequent': () => statesBeforeBranch.push({ ...functions.at(-1) }),
      'IfStatement > .consequent:exit'(branch) {
        const state = statesBeforeBranch.pop()
        if (endsFunction(branch)) setState(state)
      },
      // After an answer the user is here: leaving the page would have closed the question.
      'AwaitExpression:exit': ({ argument }) =>
        setState({ isLate: !QUESTION.test(getName(getFirstCall(argument).callee)), isChecked: false }),
      'BinaryExpression[left.callee.name=topPage], MemberExpression[property.name=visible]': () =>
        setState({ isLate: false, isChecked: true }),
      'CallExpression:exit'(call) {
        const { calls, isLate, isChecked } = functions.at(-1)
        calls.push({ call, isLate, isChecked })
      },
      'Program:exit'() {
        for (const { call, isLate } of [...callsOf.values()].flat())
          if (isLate && opensSomething(call)) report({ node: call, messageId: 'late' })
      },
    }
  },
}
