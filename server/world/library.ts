import type { World } from '.'
import { randomUUID } from 'node:crypto'
import type { DocumentRecord } from '@/api/library'
import { toExcel, toWord } from './officeFile'
import { chapters, DOC, seedDocuments, seedReaders, XLS } from './seed/library'
import { worldState } from './worldState'

export interface LibraryDocument {
  id: number
  title: string
  overview: string
  type: DocumentRecord['type']
  category: number
  /** Number of pages. */
  pages: number
  viewnum: number
  favoriteCount: number
  downloads: number
  created_at: number
  cost_type: DocumentRecord['cost_type']
  cents: number
  memberCents: number
  is_official?: boolean
  /** Product documentation (产品文档). */
  is_product?: boolean
  /** Picture of the first page. Missing: drawn automatically. */
  cover?: string
}

/** A document in a user's list. */
export interface DocumentEntry {
  id: number
  uid: number
  documentId: number
  added_at: number
}

interface Purchase extends DocumentEntry {
  cents: number
  paid: boolean
}

export const library = worldState('library', world => {
  let lastId = 0
  /** Entries of the seed data, two hours apart. */
  const createEntries = (name: 'favorites' | 'downloads' | 'viewed' | 'bought') =>
    seedReaders.flatMap(({ uid, [name]: documentIds }) =>
      documentIds.map((documentId, index): DocumentEntry => ({
        id: ++lastId,
        uid,
        documentId,
        added_at: world.startedAt - (index + 1) * 7200,
      })),
    )
  const documents = seedDocuments(world.startedAt)
  return {
    documents,
    favorites: createEntries('favorites'),
    downloads: createEntries('downloads'),
    viewed: createEntries('viewed'),
    // The ids of the documents count from 1, in their order.
    purchases: createEntries('bought').map((entry): Purchase => ({
      ...entry,
      cents: documents[entry.documentId - 1]!.cents,
      paid: true,
    })),
    /** Page → URL. URLs are random, so that pages can't be guessed. */
    pages: new Map<string, string>(),
    nextId: () => ++lastId,
  }
})

const escape = (text: string) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;')

/** Heading and text of a page. */
function getPageText({ title, overview, category, pages }: LibraryDocument, page: number) {
  const categoryPages = chapters[category]!
  const [heading, ...lines] =
    page === 1 ? [title, overview, `共 ${pages} 页`] : categoryPages[(page - 2) % categoryPages.length]!
  return { heading, lines }
}

function drawPage(document: LibraryDocument, page: number) {
  const { heading, lines } = getPageText(document, page)
  const rows = lines.map(
    (line, index) =>
      `<circle cx="54" cy="${153 + index * 62}" r="5" fill="#FF761A"/><text x="76" y="${160 + index * 62}" font-size="21" fill="#4c5159">${escape(line)}</text>`,
  )
  return (
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 690 388" font-family="PingFang SC,Noto Sans SC,Noto Sans CJK SC,sans-serif"><rect width="690" height="388" fill="#fff"/>' +
    `<text x="46" y="68" font-size="30" font-weight="600" fill="#15171a">${escape(heading)}</text><rect x="48" y="88" width="44" height="6" rx="3" fill="#FF761A"/>${rows.join('')}` +
    `<text x="46" y="358" font-size="16" fill="#98a3ad">${escape(document.title)}</text></svg>`
  )
}

/** URL of a page. Draws the page on first use. */
export function getPageUrl(world: World, document: LibraryDocument, page: number) {
  if (page === 1 && document.cover) return `/art/document-${document.cover}.svg`
  const { pages } = library.of(world)
  const key = `${document.id} ${page}`
  let url = pages.get(key)
  if (!url) {
    url = `/uploads/library/${randomUUID()}.svg`
    pages.set(key, url)
    world.uploads.set(url, { type: 'image/svg+xml', bytes: new TextEncoder().encode(drawPage(document, page)) })
  }
  return url
}

const OFFICE_TYPE = 'application/vnd.openxmlformats-officedocument'
/**
 * Text documents and spreadsheets are downloaded in their own format. All others, and several documents together,
 * become a PDF.
 */
const formats: {
  [documentType: number]: [extension: string, mediaType: string, write: (lines: string[]) => Uint8Array<ArrayBuffer>]
} = {
  [DOC]: ['docx', `${OFFICE_TYPE}.wordprocessingml.document`, toWord],
  [XLS]: ['xlsx', `${OFFICE_TYPE}.spreadsheetml.sheet`, toExcel],
}

/** Creates a file with the text of all documents, and returns its URL. */
export function createDownload(world: World, documents: LibraryDocument[]) {
  const pages = documents
    .flatMap(document => Array.from({ length: document.pages }, (_, index) => getPageText(document, index + 1)))
    .map(({ heading, lines }) => [heading, ...lines])
  const format = documents.length === 1 && formats[documents[0]!.type]
  const [extension, type, bytes] = format
    ? ([format[0], format[1], format[2](pages.flat())] as const)
    : (['pdf', 'application/pdf', toPdf(pages)] as const)
  const url = `/uploads/library/${randomUUID()}.${extension}`
  world.uploads.set(url, { type, bytes })
  return url
}

/** Creates a PDF. It refers to a Chinese font that all PDF readers contain, instead of embedding one. */
function toPdf(pages: readonly (readonly string[])[]) {
  const toHex = (text: string) => [...text].map(letter => letter.charCodeAt(0).toString(16).padStart(4, '0')).join('')
  const pageContents = pages.map(
    lines => `BT /F 18 Tf 60 330 Td 40 TL ${lines.map(line => `<${toHex(line)}> Tj T*`).join(' ')} ET`,
  )
  const firstPageObject = 6 // five shared objects come first; each page then has two
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    `<< /Type /Pages /Count ${pages.length} /Kids [${pages.map((_, index) => `${firstPageObject + index * 2} 0 R`).join(' ')}] /MediaBox [0 0 690 388] /Resources << /Font << /F 3 0 R >> >> >>`,
    '<< /Type /Font /Subtype /Type0 /BaseFont /STSong-Light /Encoding /UniGB-UCS2-H /DescendantFonts [4 0 R] >>',
    '<< /Type /Font /Subtype /CIDFontType0 /BaseFont /STSong-Light /CIDSystemInfo << /Registry (Adobe) /Ordering (GB1) /Supplement 2 >> /FontDescriptor 5 0 R /DW 1000 >>',
    '<< /Type /FontDescriptor /FontName /STSong-Light /Flags 6 /FontBBox [-25 -254 1000 880] /ItalicAngle 0 /Ascent 880 /Descent -120 /CapHeight 880 /StemV 93 >>',
    ...pageContents.flatMap((content, index) => [
      `<< /Type /Page /Parent 2 0 R /Contents ${firstPageObject + index * 2 + 1} 0 R >>`,
      `<< /Length ${content.length} >>\nstream\n${content}\nendstream`,
    ]),
  ]
  let text = '%PDF-1.4\n'
  const offsets = objects.map((object, index) => {
    const offset = text.length
    text += `${index + 1} 0 obj\n${object}\nendobj\n`
    return `${String(offset).padStart(10, '0')} 00000 n \n`
  })
  const tableOffset = text.length
  text += `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${offsets.join('')}trailer << /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${tableOffset}\n%%EOF\n`
  return new TextEncoder().encode(text)
}
