import { readdirSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import ts from 'typescript'
import type { Plugin } from 'vite'
import type { Coerce } from '../src/session/coerceReply'

const root = fileURLToPath(new URL('..', import.meta.url)).replaceAll('\\', '/')
const api = `${root}src/api/`
const isCode = (file: string) => file.startsWith(api) && /\/\w+\.ts$/.test(file)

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

/** `is_valid` is no id. */
const isId = (name: string) => /(^|_)(u|uu|p)?ids?$|Ids?$/.test(name)

/** The words after each tag of this name, such as `@also`, of a field or interface. */
const readTags = (field: ts.Symbol | undefined, tag: string) =>
  (field?.getJsDocTags() ?? []).filter(({ name }) => name === tag).map(({ text = [] }) => text.map(part => part.text).join('').split(/\s+/).filter(Boolean))

/** How a type is marked in the description of a record; see `record` in `session/coerceReply.ts`. */
const marks: Record<string, string> = { '$.text': '', '$.number': '#', '$.flag': '!', '$.word': '~', '$.date': '-', '$.id': '@', '$.unknown': '*' }

/** Generates the code of coercers. Each record is a constant, so that recursive types can refer to themselves. */
function createGenerator(checker: ts.TypeChecker, where: string) {
  const known = new Map<ts.Type, string | undefined>()
  const begun = new Set<string | undefined>()
  /** Code of each record → name of its constant. */
  const records = new Map<string, string>()
  /** Files that declare the types. */
  const files = new Set<string>()

  interface Tags { within?: string[], value?: string[][], isDate?: boolean }

  function generate(type: ts.Type, name: string, tags: Tags = {}): string {
    const { within = [], value = [] } = tags
    const withTags = (code: string) => {
      const meant = value.length ? `$.synonyms(${JSON.stringify(value.map(words => words.join(' ')).join('|'))}, ${code})` : code
      return within.length ? `$.within(${JSON.stringify(within.join(' '))}, ${meant})` : meant
    }
    const kinds = (type.isUnion() ? type.types : [type]).filter(({ flags }) => !(flags & (ts.TypeFlags.Null | ts.TypeFlags.Undefined)))
    const are = (flag: ts.TypeFlags) => kinds.length > 0 && kinds.every(({ flags }) => flags & flag)
    if (are(ts.TypeFlags.BooleanLike)) return withTags('$.flag')
    if (kinds.some(({ flags }) => flags & ts.TypeFlags.TypeParameter)) throw new Error(`${where}: the reply's type has to be known here, but ${name || 'it'} is ${checker.typeToString(type)}.`)
    if (are(ts.TypeFlags.StringLiteral)) return withTags(kinds.every(kind => /^[a-z_]*$/.test((kind as ts.StringLiteralType).value)) ? '$.word' : '$.unknown')
    // A word such as 'paid' beside numbers stays a word.
    if (are(ts.TypeFlags.NumberLike | ts.TypeFlags.BooleanLike | ts.TypeFlags.StringLiteral)) return withTags(isId(name) ? '$.id' : '$.number')
    if (are(ts.TypeFlags.StringLike)) return withTags(tags.isDate ? '$.date' : '$.text')
    if (are(ts.TypeFlags.StringLike | ts.TypeFlags.NumberLike) && isId(name)) return withTags('$.id')
    const lists = kinds.filter(kind => checker.isArrayLikeType(kind))
    if (lists.length && lists.length === kinds.length) {
      const rows = [...new Set(lists.flatMap(kind => checker.getTypeArguments(kind as ts.TypeReference)).map(row => generate(row, name, tags)))]
      return `$.list(${rows.length === 1 && rows[0] !== '$.unknown' ? rows[0] : ''})`
    }
    const rows = new Set(kinds.flatMap(kind => checker.isArrayLikeType(kind) ? checker.getTypeArguments(kind as ts.TypeReference) : kind))
    const all = [...rows].filter(({ flags }) => flags & (ts.TypeFlags.Object | ts.TypeFlags.Intersection))
    const code = (all.length && generateRecord(type, all)) || '$.unknown'
    return lists.length && code !== '$.unknown' ? `$.each(${code})` : code
  }

  /** A type with all its base types and intersection members. */
  const partsOf = (type: ts.Type): ts.Type[] => [type, ...(type.isIntersection() ? type.types : type.getBaseTypes() ?? []).flatMap(partsOf)]

  function generateRecord(type: ts.Type, all: ts.Type[]) {
    const key = all.length === 1 ? all[0]! : type
    if (known.has(key)) return begun.has(known.get(key)) ? `$.later(() => ${known.get(key)})` : known.get(key)
    const own = `$${known.size}`
    known.set(key, own)
    begun.add(own)
    for (const { symbol } of all) for (const { parent } of symbol?.declarations ?? []) files.add(parent.getSourceFile().fileName)

    const fields = new Map<string, { mark: string, nested?: string, also: string[], of: ts.Type }>()
    const wrappers = new Set<string>()
    for (const one of all) {
      for (const { symbol } of partsOf(one)) for (const name of readTags(symbol, 'also').flat()) wrappers.add(name)
      for (const field of checker.getPropertiesOfType(one)) {
        const kind = checker.getTypeOfSymbol(field)
        const code = generate(kind, field.name, { within: readTags(field, 'within').flat(), value: readTags(field, 'value'), isDate: readTags(field, 'date').length > 0 })
        const isRecord = /^(\$\d|\$.later)/.test(code)
        const also = readTags(field, 'also').flat().map(name => name === '.' && isRecord ? '{}' : name)
        const mayBeNull = kind.isUnion() && kind.types.some(({ flags }) => flags & ts.TypeFlags.Null)
        // In a union, a field may be missing if not all members have it.
        const isOptional = field.flags & ts.SymbolFlags.Optional || all.some(other => !checker.getPropertyOfType(other, field.name))
        const presence = isOptional ? '?' : ''
        const mark = (marks[code] ?? '$') + (mayBeNull ? '^' : presence)
        const nested = code in marks ? undefined : code
        const other = fields.get(field.name)
        if (other && (other.mark !== mark || other.nested !== nested)) throw new Error(`${where}: ${checker.typeToString(other.of)} and ${checker.typeToString(one)} disagree about ${field.name}, and one reply may be either.`)
        if (!/^\w+$/.test(field.name)) throw new Error(`${where}: a field can't be called ${field.name}.`)
        fields.set(field.name, { mark, nested, also, of: one })
      }
    }
    const unnamed = all.map(one => checker.getIndexTypeOfType(one, ts.IndexKind.String)).find(Boolean)
    const others = unnamed ? generate(unnamed, '') : '$.unknown'
    const description = Array.from(fields, ([name, { mark, also }]) => [name + mark, ...also].join(' '))
    if (wrappers.size) description.push(['{}', ...wrappers].join(' '))
    const nested = Array.from(fields.values(), field => field.nested).filter(Boolean).join(', ')
    const args = [JSON.stringify(description.join('|')), ...nested || others !== '$.unknown' ? [`[${nested}]`] : [], ...others === '$.unknown' ? [] : [others]]
    const code = fields.size || others !== '$.unknown' ? `$.record(${args.join(', ')})` : undefined
    if (code && !records.has(code)) records.set(code, own)
    begun.delete(own)
    known.set(key, code && records.get(code))
    return known.get(key)
  }

  return { generate, records, files }
}

const createProgram = () => ts.createProgram(readdirSync(api).map(file => api + file).filter(isCode), options)

interface Call {
  /** Position after the last argument, and the number of optional arguments missing before the coercer. */
  end: number
  missing: number
  /** Such as "get chat/group/info". For `readAs<Type>(…)` in `frames.ts`, such as "frame group_chat", otherwise its code. */
  address: string
  coercer: string
}

function findCalls(checker: ts.TypeChecker, source: ts.SourceFile, generate: ReturnType<typeof createGenerator>['generate']) {
  const calls: Call[] = []
  const visit = (node: ts.Node) => {
    ts.forEachChild(node, visit)
    const called = ts.isCallExpression(node) ? node.expression.getText() : ''
    if (!ts.isCallExpression(node) || !/^(HttpClient\.\w+|readAs)$/.test(called)) return
    const isReply = called !== 'readAs'
    const data = isReply && checker.getAwaitedType(checker.getTypeAtLocation(node))?.getProperty('data')
    const type = data ? checker.getTypeOfSymbol(data) : !isReply && checker.getTypeAtLocation(node)
    const coercer = type ? generate(type, '') : '$.unknown'
    const property = node.parent.parent
    const name = ts.isPropertyAssignment(property) ? `frame ${(property.name as ts.StringLiteral).text}` : node.getText()
    const address = isReply ? `${called.slice('HttpClient.'.length).replace('List', '')} ${addressOf(checker, node.arguments[0]!)}` : name
    if (coercer !== '$.unknown') calls.push({ end: node.arguments.at(-1)!.end, missing: (isReply ? 3 : 1) - node.arguments.length, address, coercer })
  }
  visit(source)
  return calls
}

/** The URL path, with * for each unknown part. */
function addressOf(checker: ts.TypeChecker, node: ts.Expression): string {
  const type = checker.getTypeAtLocation(node)
  if (type.isStringLiteral()) return type.value
  const template = ts.isTaggedTemplateExpression(node) ? node.template : node
  if (!ts.isTemplateExpression(template)) return '*'
  return template.head.text + template.templateSpans.map(({ expression, literal }) => addressOf(checker, expression) + literal.text).join('')
}

const declare = (records: Map<string, string>) => Array.from(records, ([code, name]) => `const ${name} = ${code}\n`).join('')

/** All coercers by method and path, for tests. `functions` are the exports of `session/coerceReply.ts`. */
export function compileCoercers(functions: object): Record<string, Coerce> {
  const program = createProgram()
  const checker = program.getTypeChecker()
  const { generate, records } = createGenerator(checker, 'src/api')
  const calls = program.getSourceFiles().filter(({ fileName }) => isCode(fileName)).flatMap(source => findCalls(checker, source, generate))
  const list = calls.map(({ address, coercer }) => `${JSON.stringify(address)}: ${coercer}`)
  return new Function('$', `${declare(records)}return { ${list.join(', ')} }`)(functions)
}

/** Adds a coercer as the last argument to each request in `src/api`. It converts the response to the request's type. */
export function replyCoercers(): Plugin {
  let program: ts.Program | undefined
  return {
    name: 'reply-coercers',
    enforce: 'pre',
    watchChange() { program = undefined },
    transform(code, id) {
      if (!isCode(id) || !/HttpClient\.|readAs</.test(code)) return
      if (program?.getSourceFile(id)?.text !== code) program = createProgram()
      const source = program.getSourceFile(id)
      if (source?.text !== code) throw new Error(`${id} was changed while it was read. Try again.`)

      const checker = program.getTypeChecker()
      const { generate, records, files } = createGenerator(checker, id.slice(root.length))
      const calls = findCalls(checker, source, generate)
      for (const file of files) if (file !== id && file.startsWith(`${root}src/`)) this.addWatchFile(file)
      let made = code
      for (const { end, missing, coercer } of calls.toSorted((one, other) => other.end - one.end)) made = `${made.slice(0, end)}${', undefined'.repeat(missing)}, ${coercer}${made.slice(end)}`
      return { code: `${made}\nimport * as $ from '@/session/coerceReply'\n${declare(records)}`, map: null }
    },
  }
}
