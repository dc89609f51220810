import { readdirSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import ts from 'typescript'
import type { Plugin } from 'vite'
import type { Coerce } from '../src/session/coerceReply'
import { createGenerator, declareRecords } from './coercerGenerator.ts'

const root = fileURLToPath(new URL('..', import.meta.url)).replaceAll('\\', '/')
const api = `${root}src/api/`
/** Whether it is a file of `src/api`, or the one that restores the stored user, but not a test. */
const isApiFile = (file: string) =>
  (file.startsWith(api) && /\/[\w-]+\.ts$/.test(file)) || file === `${root}src/session/loginState.ts`

const options: ts.CompilerOptions = {
  strict: true,
  noEmit: true,
  lib: ['lib.es2022.d.ts'],
  types: [],
  target: ts.ScriptTarget.ESNext,
  module: ts.ModuleKind.ESNext,
  moduleResolution: ts.ModuleResolutionKind.Bundler,
  paths: { '@/*': [`${root}src/*`] },
}

const createProgram = () =>
  ts.createProgram(
    readdirSync(api)
      .map(file => api + file)
      .filter(isApiFile),
    options,
  )

/** A request, or a call of `readAs`, that needs a coercer. */
interface Call {
  /** Position in the file after the last argument. */
  end: number
  /** The number of omitted arguments before the coercer. They become `undefined`. */
  missing: number
  /** Such as "get chat/group/info". For `readAs` its code, or in `frames.ts` the frame's type: "frame group_chat". */
  address: string
  coercer: string
}

type Generate = ReturnType<typeof createGenerator>['generate']

/** Finds the calls in a file, and generates their coercers. */
function findCalls(checker: ts.TypeChecker, source: ts.SourceFile, generate: Generate) {
  const calls: Call[] = []
  /** `data` is the type of what the call loads or reads. `coercerIndex`: which argument the coercer is, from 0. */
  function addCall(node: ts.CallExpression, address: string, data: ts.Type | undefined, coercerIndex: number) {
    const coercer = data ? generate(data, '') : '$.unknown'
    if (coercer === '$.unknown') return
    calls.push({ end: node.arguments.at(-1)!.end, missing: coercerIndex - node.arguments.length, address, coercer })
  }
  function visit(node: ts.Node) {
    ts.forEachChild(node, visit)
    if (!ts.isCallExpression(node)) return
    const functionName = node.expression.getText()
    const [, method] = /^HttpClient\.(\w+)$/.exec(functionName) ?? []
    if (method) {
      const address = `${method.replace('List', '')} ${getUrlPath(checker, node.arguments[0]!)}`
      addCall(node, address, getReplyType(checker, node), 3)
    } else if (functionName === 'readAs') {
      addCall(node, getReaderName(node), checker.getTypeAtLocation(node), 1)
    }
  }
  visit(source)
  return calls
}

/** A request resolves with `{ data }`. */
function getReplyType(checker: ts.TypeChecker, request: ts.CallExpression) {
  const data = checker.getAwaitedType(checker.getTypeAtLocation(request))?.getProperty('data')
  return data && checker.getTypeOfSymbol(data)
}

/** `frames.ts` has one call of `readAs` for each type of frame: `group_chat: data => readAs<…>(data)`. */
function getReaderName(call: ts.CallExpression) {
  const property = call.parent.parent
  return ts.isPropertyAssignment(property) ? `frame ${(property.name as ts.StringLiteral).text}` : call.getText()
}

/** The URL path, with * for each unknown part. */
function getUrlPath(checker: ts.TypeChecker, node: ts.Expression): string {
  const type = checker.getTypeAtLocation(node)
  if (type.isStringLiteral()) return type.value
  const template = ts.isTaggedTemplateExpression(node) ? node.template : node
  if (!ts.isTemplateExpression(template)) return '*'
  const spans = template.templateSpans.map(({ expression, literal }) => getUrlPath(checker, expression) + literal.text)
  return template.head.text + spans.join('')
}

/** For tests: all coercers by `address`, ready to run. `functions` are the exports of `session/coerceReply.ts`. */
export function compileCoercers(functions: object): Record<string, Coerce> {
  const program = createProgram()
  const checker = program.getTypeChecker()
  const { generate, records } = createGenerator(checker, 'src/api')
  const calls = program
    .getSourceFiles()
    .filter(({ fileName }) => isApiFile(fileName))
    .flatMap(source => findCalls(checker, source, generate))
  const list = calls.map(({ address, coercer }) => `${JSON.stringify(address)}: ${coercer}`)
  return new Function('$', `${declareRecords(records)}return { ${list.join(', ')} }`)(functions)
}

/** A Vite plug-in. Adds a coercer for the reply's type to each request in `src/api`, as its last argument. */
export function replyCoercers(): Plugin {
  let program: ts.Program | undefined
  return {
    name: 'reply-coercers',
    enforce: 'pre',
    watchChange() {
      program = undefined
    },
    transform(code, id) {
      if (!/HttpClient\.|readAs</.test(code)) return
      if (!isApiFile(id)) {
        if (id.startsWith(`${root}src/`) && !id.endsWith('.test.ts')) {
          throw new Error(`${id.slice(root.length)}: replies are only converted in src/api. Move the call there.`)
        }
        return
      }
      if (program?.getSourceFile(id)?.text !== code) program = createProgram()
      const source = program.getSourceFile(id)
      if (source?.text !== code) throw new Error(`${id} was changed during the build. Try again.`)

      const checker = program.getTypeChecker()
      const { generate, records, files } = createGenerator(checker, id.slice(root.length))
      const calls = findCalls(checker, source, generate)
      for (const file of files) if (file !== id && file.startsWith(`${root}src/`)) this.addWatchFile(file)
      let result = code
      // From the last call to the first, so that the positions before stay valid.
      for (const { end, missing, coercer } of calls.toSorted((a, b) => b.end - a.end)) {
        result = `${result.slice(0, end)}${', undefined'.repeat(missing)}, ${coercer}${result.slice(end)}`
      }
      return { code: `${result}\nimport * as $ from '@/session/coerceReply'\n${declareRecords(records)}`, map: null }
    },
  }
}
