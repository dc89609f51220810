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
      const variable = scope.set.get(name)
      return variable ? variable.defs[0] : scope.upper && findDefinition({ name }, scope.upper)
    }

    function opensSomething(call, callers = []) {
      const name = getName(call.callee)
      if (QUESTION.test(name)) return !belongsToPage(call)
      const { type, node, parent } =
        (call.callee.type === 'Identifier' && findDefinition(call.callee, sourceCode.getScope(call))) || {}
      // Such as `openMap`.
      if (type === 'ImportBinding' && /^@\/platform\/(?!pages$)/.test(parent.source.value)) return false
      const calls = type !== 'Parameter' && (callsOf.get(node) ?? callsOf.get(node?.init))
      if (!calls) return OPENER.test(name)
      return (
        !callers.includes(calls) &&
        calls.some(({ call, isLate, isChecked }) => !isLate && !isChecked && opensSomething(call, [...callers, calls]))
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
