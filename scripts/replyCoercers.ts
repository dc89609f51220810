import { readdirSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import ts from 'typescript'
import type { Plugin } from 'vite'
import type { Coerce } from '../src/session/coerceReply'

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

/** Whether a field contains an id, by its name: `group_id`, `uid` and `tag_ids`, but not `is_valid`. */
const isId = (name: string) => /(^|_)(u|uu|p)?ids?$|Ids?$/.test(name)

/** The words after each tag of this name, such as `@also`, of a field or interface. */
const readTags = (field: ts.Symbol | undefined, tag: string) =>
  (field?.getJsDocTags() ?? [])
    .filter(({ name }) => name === tag)
    .map(({ text = [] }) =>
      text
        .map(part => part.text)
        .join('')
        .split(/\s+/)
        .filter(Boolean),
    )

/** What the tags of a field say. ARCHITECTURE.md explains them. */
const readFieldTags = (field: ts.Symbol) => ({
  aliases: readTags(field, 'also').flat(),
  within: readTags(field, 'within').flat().join(' '),
  synonyms: readTags(field, 'value')
    .map(words => words.join(' '))
    .join('|'),
  isDate: readTags(field, 'date').length > 0,
  messageIfMissing: readTags(field, 'required').flat().join(' '),
})
type FieldTags = ReturnType<typeof readFieldTags>

const hasFlag = (flags: ts.TypeFlags) => (type: ts.Type) => (type.flags & flags) !== 0
const isNullish = hasFlag(ts.TypeFlags.Null | ts.TypeFlags.Undefined)
const isObject = hasFlag(ts.TypeFlags.Object | ts.TypeFlags.Intersection)
const isLowerCaseWord = (type: ts.Type) => type.isStringLiteral() && /^[a-z_]*$/.test(type.value)

/**
 * The coercer for texts, numbers and flags. `types` are the members of a union, or one type. Returns nothing for lists
 * and records, and for `string | number` unless it is an id.
 */
function findPlainCoercer(types: ts.Type[], name: string, { isDate }: Partial<FieldTags>) {
  const { BooleanLike, NumberLike, StringLike, StringLiteral } = ts.TypeFlags
  const areAll = (flags: ts.TypeFlags) => types.every(hasFlag(flags))
  if (areAll(BooleanLike)) return '$.flag'
  if (areAll(StringLiteral)) return types.every(isLowerCaseWord) ? '$.word' : '$.unknown'
  // A word such as 'paid' beside numbers stays a word.
  if (areAll(NumberLike | BooleanLike | StringLiteral)) return isId(name) ? '$.id' : '$.number'
  if (areAll(StringLike)) return isDate ? '$.date' : '$.text'
  if (areAll(StringLike | NumberLike) && isId(name)) return '$.id'
}

/** Adds the synonyms of `@value` and the wrappers of `@within` to a coercer for texts, numbers or flags. */
function addTags(coercer: string, { synonyms, within }: Partial<FieldTags>) {
  const withSynonyms = synonyms ? `$.synonyms(${JSON.stringify(synonyms)}, ${coercer})` : coercer
  return within ? `$.within(${JSON.stringify(within)}, ${withSynonyms})` : withSynonyms
}

/** By coercer: the character after a field's name in the description of a record. Other coercers have the mark $. */
const typeMarks: Record<string, string> = {
  '$.text': '',
  '$.number': '#',
  '$.flag': '!',
  '$.word': '~',
  '$.date': '-',
  '$.id': '@',
  '$.unknown': '*',
}

/** "^" for a field that may be null, "?" for one that may only be missing. */
function getPresenceMark(type: ts.Type, mayBeMissing: boolean) {
  if (type.isUnion() && type.types.some(hasFlag(ts.TypeFlags.Null))) return '^'
  return mayBeMissing ? '?' : ''
}

/** A field in the description of a record, such as "group_id# id". */
interface RecordField {
  /** The marks of its type and its presence. */
  marks: string
  aliases: string[]
  /** The code of a coercer that has no mark of its own. */
  nested?: string
}

/**
 * Generates the code of coercers from types, for example for the reply of `getVersionLatest`:
 *
 *   const $1 = $.record("version?|url?|update_time?")
 *   const $0 = $.record("data$?", [$1])
 *
 * `$` is `session/coerceReply.ts`, whose `record` explains these descriptions. Each record is a constant, so that
 * recursive types can refer to themselves. `where` is for error messages.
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

  const isList = (type: ts.Type) => checker.isArrayLikeType(type)
  const getRowTypes = (list: ts.Type) => checker.getTypeArguments(list as ts.TypeReference)

  /** The code of a coercer for a value of this type. `name` is its field, which tells ids from other numbers. */
  function generate(type: ts.Type, name: string, tags: Partial<FieldTags> = {}): string {
    const members = (type.isUnion() ? type.types : [type]).filter(member => !isNullish(member))
    if (!members.length) return '$.unknown'
    if (members.some(hasFlag(ts.TypeFlags.TypeParameter))) {
      const parameter = checker.typeToString(type)
      throw new Error(`${where}: the reply's type has to be known here, but ${name || 'it'} is ${parameter}.`)
    }
    const plainCoercer = findPlainCoercer(members, name, tags)
    if (plainCoercer) return addTags(plainCoercer, tags)
    if (members.every(isList)) return generateList(members.flatMap(getRowTypes), name, tags)

    // A record, or a union of a record and a list of such records.
    const rowTypes = new Set(members.flatMap(member => (isList(member) ? getRowTypes(member) : member)))
    const recordTypes = [...rowTypes].filter(isObject)
    const record = recordTypes.length ? generateRecord(type, recordTypes) : undefined
    if (!record) return '$.unknown'
    return members.some(isList) ? `$.each(${record})` : record
  }

  function generateList(rowTypes: ts.Type[], name: string, tags: Partial<FieldTags>) {
    const rowCoercers = new Set(rowTypes.map(row => generate(row, name, tags)))
    const [rowCoercer] = rowCoercers
    const isSameForAllRows = rowCoercers.size === 1 && rowCoercer !== '$.unknown'
    return `$.list(${isSameForAllRows ? rowCoercer : ''})`
  }

  /** Generates one record for all members of a union. Returns its constant, or nothing if it has no fields. */
  function generateRecord(type: ts.Type, members: ts.Type[]) {
    const key = members.length === 1 ? members[0]! : type
    if (constants.has(key)) {
      const existing = constants.get(key)
      return unfinished.has(existing) ? `$.later(() => ${existing})` : existing
    }
    const constant = `$${constants.size}`
    constants.set(key, constant)
    unfinished.add(constant)
    const code = generateRecordCode(members)
    unfinished.delete(constant)
    // Equal records share a constant.
    if (code && !records.has(code)) records.set(code, constant)
    constants.set(key, code && records.get(code))
    return constants.get(key)
  }

  function generateRecordCode(members: ts.Type[]) {
    for (const { symbol } of members) {
      for (const { parent } of symbol?.declarations ?? []) files.add(parent.getSourceFile().fileName)
    }
    const fields = generateFields(members)
    const indexType = members.map(member => checker.getIndexTypeOfType(member, ts.IndexKind.String)).find(Boolean)
    /** The coercer for fields that only an index signature allows. */
    const otherFields = indexType ? generate(indexType, '') : '$.unknown'
    const hasOtherFields = otherFields !== '$.unknown'
    if (!fields.size && !hasOtherFields) return undefined

    const description = Array.from(fields, ([name, { marks, aliases }]) => [name + marks, ...aliases].join(' '))
    const wrappers = findWrappers(members)
    if (wrappers.size) description.push(['{}', ...wrappers].join(' '))
    const nested = Array.from(fields.values(), field => field.nested).filter(Boolean)
    const args = [JSON.stringify(description.join('|'))]
    if (nested.length || hasOtherFields) args.push(`[${nested.join(', ')}]`)
    if (hasOtherFields) args.push(otherFields)
    return `$.record(${args.join(', ')})`
  }

  /** From `@also` at the interfaces: names of nested records that may contain the fields. */
  const findWrappers = (members: ts.Type[]) =>
    new Set(members.flatMap(withBaseTypes).flatMap(({ symbol }) => readTags(symbol, 'also').flat()))

  /** A type with all its base types and intersection members. */
  const withBaseTypes = (type: ts.Type): ts.Type[] => [
    type,
    ...(type.isIntersection() ? type.types : (type.getBaseTypes() ?? [])).flatMap(withBaseTypes),
  ]

  /** The fields of all members of a union, by name. Throws if two members have different fields of the same name. */
  function generateFields(members: ts.Type[]) {
    const fields = new Map<string, RecordField & { owner: ts.Type }>()
    for (const owner of members) {
      for (const symbol of checker.getPropertiesOfType(owner)) {
        const { name } = symbol
        const isInAllMembers = members.every(member => checker.getPropertyOfType(member, name))
        const field = generateField(symbol, isInAllMembers)
        const other = fields.get(name)
        if (other && (other.marks !== field.marks || other.nested !== field.nested)) {
          const types = `${checker.typeToString(other.owner)} and ${checker.typeToString(owner)}`
          throw new Error(`${where}: ${types} disagree about ${name}, and one reply may be either.`)
        }
        fields.set(name, { ...field, owner })
      }
    }
    return fields
  }

  function generateField(field: ts.Symbol, isInAllMembers: boolean): RecordField {
    if (!/^\w+$/.test(field.name)) throw new Error(`${where}: a field can't be called ${field.name}.`)
    const type = checker.getTypeOfSymbol(field)
    const tags = readFieldTags(field)
    const valueCoercer = generate(type, field.name, tags)
    const coercer = tags.messageIfMissing
      ? `$.required(${JSON.stringify(tags.messageIfMissing)}, ${valueCoercer})`
      : valueCoercer
    const isRecord = /^\$(\d|\.later)/.test(coercer)
    const isOptional = (field.flags & ts.SymbolFlags.Optional) !== 0
    return {
      marks: (typeMarks[coercer] ?? '$') + getPresenceMark(type, isOptional || !isInAllMembers),
      // For a record, `@also .` means the fields beside it.
      aliases: tags.aliases.map(alias => (alias === '.' && isRecord ? '{}' : alias)),
      nested: coercer in typeMarks ? undefined : coercer,
    }
  }

  return { generate, records, files }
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

function findCalls(checker: ts.TypeChecker, source: ts.SourceFile, generate: Generate) {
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
    const readerName = ts.isPropertyAssignment(property)
      ? `frame ${(property.name as ts.StringLiteral).text}`
      : node.getText()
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
  const spans = template.templateSpans.map(({ expression, literal }) => getUrlPath(checker, expression) + literal.text)
  return template.head.text + spans.join('')
}

const declare = (records: Map<string, string>) =>
  Array.from(records, ([code, name]) => `const ${name} = ${code}\n`).join('')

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
  return new Function('$', `${declare(records)}return { ${list.join(', ')} }`)(functions)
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
      return { code: `${result}\nimport * as $ from '@/session/coerceReply'\n${declare(records)}`, map: null }
    },
  }
}
