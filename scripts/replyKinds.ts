import { readdirSync, readFileSync } from 'node:fs'
import ts from 'typescript'
import type { Plugin } from 'vite'

const NAME = 'virtual:reply-kinds'
const api = new URL('../src/api/', import.meta.url)

/** Ids stay as the server writes them; `is_valid` is none. */
const isId = (name: string) => /(^|_)(u|uu|p)?id$|Id$/.test(name)
const isTime = (name: string) => /(_time|_at)$/.test(name) && !name.startsWith('is_')

function kindOf(type: ts.TypeNode, aliases: Map<string, ts.TypeNode>): string | undefined {
  if (ts.isArrayTypeNode(type) || ts.isTupleTypeNode(type) || ts.isTypeOperatorNode(type)) return 'list'
  if (type.kind === ts.SyntaxKind.NumberKeyword) return 'number'
  if (type.kind === ts.SyntaxKind.StringKeyword) return 'text'
  if (type.kind === ts.SyntaxKind.BooleanKeyword) return 'boolean'
  if (ts.isLiteralTypeNode(type)) {
    // A word such as 'paid' is no figure, and stays what it is beside figures.
    const { kind } = type.literal
    return kind === ts.SyntaxKind.StringLiteral || kind === ts.SyntaxKind.NullKeyword ? undefined : 'number'
  }
  if (ts.isParenthesizedTypeNode(type)) return kindOf(type.type, aliases)
  if (ts.isUnionTypeNode(type)) {
    const kinds = new Set(type.types.map(one => kindOf(one, aliases)).filter(Boolean))
    return kinds.size > 1 ? 'mixed' : [...kinds][0]
  }
  const alias = ts.isTypeReferenceNode(type) ? aliases.get(type.typeName.getText()) : undefined
  return alias ? kindOf(alias, aliases) : 'mixed'
}

/** What each field of a reply is by the types in `src/api`, as far as all of them agree. */
function findKinds() {
  const kinds = new Map<string, Set<string | undefined>>()
  const mayBeMissing = new Set<string>()
  for (const file of readdirSync(api).filter(name => !name.includes('.test.'))) {
    const source = ts.createSourceFile(file, readFileSync(new URL(file, api), 'utf8'), ts.ScriptTarget.Latest, true)
    const aliases = new Map(source.statements.filter(ts.isTypeAliasDeclaration).map(({ name, type }) => [name.text, type]))
    const visit = (node: ts.Node) => {
      if (ts.isParameter(node)) return // what is asked for, not what is answered
      if (ts.isPropertySignature(node) && node.type) {
        const name = node.name.getText()
        kinds.set(name, (kinds.get(name) ?? new Set()).add(kindOf(node.type, aliases)))
        if (node.questionToken || /\b(null|undefined)\b/.test(node.type.getText())) mayBeMissing.add(name)
      }
      ts.forEachChild(node, visit)
    }
    visit(source)
  }

  const found: Record<'numbers' | 'booleans' | 'lists' | 'seconds' | 'timeTexts' | 'texts', string[]> = { numbers: [], booleans: [], lists: [], seconds: [], timeTexts: [], texts: [] }
  for (const [name, all] of kinds) {
    const told = [...all].filter(kind => kind && kind !== 'mixed')
    const [kind, ...others] = told
    // What some replies say in words others say in figures: digits are figures there, too.
    const isFigure = all.has('number') && (told.every(one => one === 'number' || one === 'boolean') || /(status|type)$/.test(name))
    if (isFigure) {
      if (!isId(name)) found[isTime(name) ? 'seconds' : 'numbers'].push(name)
    } else if (others.length) continue
    else if (kind === 'list') found.lists.push(name)
    else if (kind === 'boolean') found.booleans.push(name)
    else if (kind === 'text' && isTime(name)) found.timeTexts.push(name)
    else if (kind === 'text' && !all.has('mixed') && !isId(name) && !mayBeMissing.has(name)) found.texts.push(name)
  }
  return found
}

/** The types in `src/api` say what a reply holds. This tells the running app, so that it can make the reply so. */
export const replyKinds = (): Plugin => ({
  name: 'reply-kinds',
  resolveId: id => id === NAME ? `\0${NAME}` : undefined,
  load: id => id === `\0${NAME}`
    ? Object.entries(findKinds()).map(([kind, names]) => `export const ${kind} = '${names.join(' ')}'`).join('\n')
    : undefined,
})
