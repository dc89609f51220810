import ts from 'typescript'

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
 * `$` is `session/coerceReply.ts`. `session/coerceRecord.ts` explains the descriptions. Each record is a constant, so
 * that recursive types can refer to themselves. `where` is for error messages.
 */
export function createGenerator(checker: ts.TypeChecker, where: string) {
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

/** The code that defines the constants of all `records`. */
export const declareRecords = (records: Map<string, string>) =>
  Array.from(records, ([code, name]) => `const ${name} = ${code}\n`).join('')
