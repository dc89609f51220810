import { readdirSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import ts from 'typescript'
import type { Plugin } from 'vite'
import type { Coerce } from '../src/session/coerceReply'

const root = fileURLToPath(new URL('..', import.meta.url)).replaceAll('\\', '/')
const api = `${root}src/api/`
/** Whether it is a file of `src/api`, or the one that restores the stored user, but not a test. */
const isApiFile = (file: string) => (file.startsWith(api) && /\/[\w-]+\.ts$/.test(file)) || file === `${root}src/session/loginState.ts`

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

/** Whether a field contains an id, by its name: `group_id`, `uid` and `tag_ids`, but not `is_valid`. */
const isId = (name: string) => /(^|_)(u|uu|p)?ids?$|Ids?$/.test(name)

/** The words after each tag of this name, such as `@also`, of a field or interface. */
const readTags = (field: ts.Symbol | undefined, tag: string) =>
  (field?.getJsDocTags() ?? []).filter(({ name }) => name === tag).map(({ text = [] }) => text.map(part => part.text).join('').split(/\s+/).filter(Boolean))

/** By coercer: the character after a field's name in the description of a record. */
const marks: Record<string, string> = { '$.text': '', '$.number': '#', '$.flag': '!', '$.word': '~', '$.date': '-', '$.id': '@', '$.unknown': '*' }

/**
 * Generates the code of coercers from types, for example for the reply of `getVersionLatest`:
 *
 *   const $1 = $.record("version?|url?|update_time?")
 *   const $0 = $.record("data$?", [$1])
 *
 * `$` is `session/coerceReply.ts`, whose `record` explains these descriptions. Each record is a constant, so that recursive types can refer to
 * themselves. `where` is for error messages.
 */
function createGenerator(checker: ts.TypeChecker, where: string) {
  /** Type → name of its constant. `undefined` for types without fields. */
  const constants = new Map<ts.Type, string | undefined>()
  /** Constants whose record isn't complete yet, because it contains the current one. */
  const unfinished = new Set<string | undefined>()
  /** Code of each record → name of its constant. */
  const records = new Map<string, string>()
  /** Files that declare the types. */
  const files = new Set<string>()

  /** The field's tags `@within`, `@value` and `@date`. */
  interface Tags { within?: string[], value?: string[][], isDate?: boolean }

  /** The code of a coercer for a field of this type and name. */
  function generate(type: ts.Type, name: string, tags: Tags = {}): string {
    const { within = [], value = [] } = tags
    const withTags = (code: string) => {
      const withSynonyms = value.length ? `$.synonyms(${JSON.stringify(value.map(words => words.join(' ')).join('|'))}, ${code})` : code
      return within.length ? `$.within(${JSON.stringify(within.join(' '))}, ${withSynonyms})` : withSynonyms
    }
    /** The members of a union, or the type itself. */
    const members = (type.isUnion() ? type.types : [type]).filter(({ flags }) => !(flags & (ts.TypeFlags.Null | ts.TypeFlags.Undefined)))
    const areAll = (allowedFlags: ts.TypeFlags) => members.length > 0 && members.every(({ flags }) => flags & allowedFlags)
    if (areAll(ts.TypeFlags.BooleanLike)) return withTags('$.flag')
    if (members.some(({ flags }) => flags & ts.TypeFlags.TypeParameter)) throw new Error(`${where}: the reply's type has to be known here, but ${name || 'it'} is ${checker.typeToString(type)}.`)
    if (areAll(ts.TypeFlags.StringLiteral)) {
      const areLowerCase = members.every(member => /^[a-z_]*$/.test((member as ts.StringLiteralType).value))
      return withTags(areLowerCase ? '$.word' : '$.unknown')
    }
    // A word such as 'paid' beside numbers stays a word.
    if (areAll(ts.TypeFlags.NumberLike | ts.TypeFlags.BooleanLike | ts.TypeFlags.StringLiteral)) return withTags(isId(name) ? '$.id' : '$.number')
    if (areAll(ts.TypeFlags.StringLike)) return withTags(tags.isDate ? '$.date' : '$.text')
    if (areAll(ts.TypeFlags.StringLike | ts.TypeFlags.NumberLike) && isId(name)) return withTags('$.id')
    const lists = members.filter(member => checker.isArrayLikeType(member))
    if (lists.length && lists.length === members.length) {
      const rowTypes = lists.flatMap(list => checker.getTypeArguments(list as ts.TypeReference))
      const rowCoercers = new Set(rowTypes.map(row => generate(row, name, tags)))
      const [rowCoercer] = rowCoercers
      const isSameForAllRows = rowCoercers.size === 1 && rowCoercer !== '$.unknown'
      return `$.list(${isSameForAllRows ? rowCoercer : ''})`
    }
    // A record, or a union of a record and a list of such records.
    const rowTypes = new Set(members.flatMap(member => checker.isArrayLikeType(member) ? checker.getTypeArguments(member as ts.TypeReference) : member))
    const recordTypes = [...rowTypes].filter(({ flags }) => flags & (ts.TypeFlags.Object | ts.TypeFlags.Intersection))
    const code = (recordTypes.length && generateRecord(type, recordTypes)) || '$.unknown'
    return lists.length && code !== '$.unknown' ? `$.each(${code})` : code
  }

  /** A type with all its base types and intersection members. */
  const withBaseTypes = (type: ts.Type): ts.Type[] => [type, ...(type.isIntersection() ? type.types : type.getBaseTypes() ?? []).flatMap(withBaseTypes)]

  /** Generates one record for all members of a union. Returns the name of its constant, or nothing if it has no fields. */
  function generateRecord(type: ts.Type, members: ts.Type[]) {
    const key = members.length === 1 ? members[0]! : type
    if (constants.has(key)) {
      const existing = constants.get(key)
      return unfinished.has(existing) ? `$.later(() => ${existing})` : existing
    }
    const constant = `$${constants.size}`
    constants.set(key, constant)
    unfinished.add(constant)
    for (const { symbol } of members) for (const { parent } of symbol?.declarations ?? []) files.add(parent.getSourceFile().fileName)

    const fields = new Map<string, { mark: string, nested?: string, also: string[], owner: ts.Type }>()
    /** From `@also` at the interface: names of nested records that may contain the fields. */
    const wrappers = new Set<string>()
    for (const member of members) {
      for (const { symbol } of withBaseTypes(member)) for (const name of readTags(symbol, 'also').flat()) wrappers.add(name)
      for (const field of checker.getPropertiesOfType(member)) {
        const fieldType = checker.getTypeOfSymbol(field)
        const typeCode = generate(fieldType, field.name, { within: readTags(field, 'within').flat(), value: readTags(field, 'value'), isDate: readTags(field, 'date').length > 0 })
        const message = readTags(field, 'required').flat().join(' ')
        const code = message ? `$.required(${JSON.stringify(message)}, ${typeCode})` : typeCode
        const isRecord = /^(\$\d|\$.later)/.test(code)
        const also = readTags(field, 'also').flat().map(name => name === '.' && isRecord ? '{}' : name) // the fields beside it, as one record
        const mayBeNull = fieldType.isUnion() && fieldType.types.some(({ flags }) => flags & ts.TypeFlags.Null)
        // In a union, a field may be missing if not all members have it.
        const isOptional = field.flags & ts.SymbolFlags.Optional || members.some(other => !checker.getPropertyOfType(other, field.name))
        const presence = isOptional ? '?' : ''
        const mark = (marks[code] ?? '$') + (mayBeNull ? '^' : presence)
        const nested = code in marks ? undefined : code
        const other = fields.get(field.name)
        if (other && (other.mark !== mark || other.nested !== nested)) throw new Error(`${where}: ${checker.typeToString(other.owner)} and ${checker.typeToString(member)} disagree about ${field.name}, and one reply may be either.`)
        if (!/^\w+$/.test(field.name)) throw new Error(`${where}: a field can't be called ${field.name}.`)
        fields.set(field.name, { mark, nested, also, owner: member })
      }
    }
    const indexType = members.map(member => checker.getIndexTypeOfType(member, ts.IndexKind.String)).find(Boolean)
    /** The coercer for fields that only an index signature allows. */
    const otherFields = indexType ? generate(indexType, '') : '$.unknown'
    const description = Array.from(fields, ([name, { mark, also }]) => [name + mark, ...also].join(' '))
    if (wrappers.size) description.push(['{}', ...wrappers].join(' '))
    const nested = Array.from(fields.values(), field => field.nested).filter(Boolean).join(', ')
    const args = [JSON.stringify(description.join('|'))]
    if (nested || otherFields !== '$.unknown') args.push(`[${nested}]`)
    if (otherFields !== '$.unknown') args.push(otherFields)
    const code = fields.size || otherFields !== '$.unknown' ? `$.record(${args.join(', ')})` : undefined
    // Equal records share a constant.
    if (code && !records.has(code)) records.set(code, constant)
    unfinished.delete(constant)
    constants.set(key, code && records.get(code))
    return constants.get(key)
  }

  return { generate, records, files }
}

const createProgram = () => ts.createProgram(readdirSync(api).map(file => api + file).filter(isApiFile), options)

/** A request, or a call of `readAs`, that needs a coercer. */
interface Call {
  /** Position in the file after the last argument. */
  end: number
  /** The number of omitted arguments before the coercer. They become `undefined`. */
  missing: number
  /** Such as "get chat/group/info". For `readAs<Type>(…)` in `frames.ts`, such as "frame group_chat", otherwise its code. */
  address: string
  coercer: string
}

function findCalls(checker: ts.TypeChecker, source: ts.SourceFile, generate: ReturnType<typeof createGenerator>['generate']) {
  const calls: Call[] = []
  const visit = (node: ts.Node) => {
    ts.forEachChild(node, visit)
    const functionName = ts.isCallExpression(node) ? node.expression.getText() : ''
    if (!ts.isCallExpression(node) || !/^(HttpClient\.\w+|readAs)$/.test(functionName)) return
    const isRequest = functionName !== 'readAs'
    // A request resolves with `{ data }`, and `readAs` returns the data itself.
    const data = isRequest && checker.getAwaitedType(checker.getTypeAtLocation(node))?.getProperty('data')
    const type = data ? checker.getTypeOfSymbol(data) : !isRequest && checker.getTypeAtLocation(node)
    const coercer = type ? generate(type, '') : '$.unknown'
    if (coercer === '$.unknown') return
    const method = functionName.slice('HttpClient.'.length).replace('List', '')
    const property = node.parent.parent // in `frames.ts`: `group_chat: data => readAs<…>(data)`
    const readerName = ts.isPropertyAssignment(property) ? `frame ${(property.name as ts.StringLiteral).text}` : node.getText()
    calls.push({
      end: node.arguments.at(-1)!.end,
      missing: (isRequest ? 3 : 1) - node.arguments.length,
      address: isRequest ? `${method} ${getUrlPath(checker, node.arguments[0]!)}` : readerName,
      coercer,
    })
  }
  visit(source)
  return calls
}

/** The URL path, with * for each unknown part. */
function getUrlPath(checker: ts.TypeChecker, node: ts.Expression): string {
  const type = checker.getTypeAtLocation(node)
  if (type.isStringLiteral()) return type.value
  const template = ts.isTaggedTemplateExpression(node) ? node.template : node
  if (!ts.isTemplateExpression(template)) return '*'
  return template.head.text + template.templateSpans.map(({ expression, literal }) => getUrlPath(checker, expression) + literal.text).join('')
}

const declare = (records: Map<string, string>) => Array.from(records, ([code, name]) => `const ${name} = ${code}\n`).join('')

/** For tests: all coercers by method and path, ready to run. `functions` are the exports of `session/coerceReply.ts`. */
export function compileCoercers(functions: object): Record<string, Coerce> {
  const program = createProgram()
  const checker = program.getTypeChecker()
  const { generate, records } = createGenerator(checker, 'src/api')
  const calls = program.getSourceFiles().filter(({ fileName }) => isApiFile(fileName)).flatMap(source => findCalls(checker, source, generate))
  const list = calls.map(({ address, coercer }) => `${JSON.stringify(address)}: ${coercer}`)
  return new Function('$', `${declare(records)}return { ${list.join(', ')} }`)(functions)
}

/** A Vite plug-in. Adds a coercer, which converts the reply to its type, as the last argument to each request in `src/api`. */
export function replyCoercers(): Plugin {
  let program: ts.Program | undefined
  return {
    name: 'reply-coercers',
    enforce: 'pre',
    watchChange() { program = undefined },
    transform(code, id) {
      if (!/HttpClient\.|readAs</.test(code)) return
      if (!isApiFile(id)) {
        if (id.startsWith(`${root}src/`) && !id.endsWith('.test.ts')) throw new Error(`${id.slice(root.length)}: replies are only converted in src/api. Move the call there.`)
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
      return { code: `${result}\nimport * as $ from '@/session/coerceReply'\n${declare(records)}`, map: null }
    },
  }
}
