import { crc32 } from 'node:zlib'

const escape = (text: string) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;')
const head = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>'
const OFFICE = 'http://schemas.openxmlformats.org'
const relation = (type: string, target: string) =>
  `${head}<Relationships xmlns="${OFFICE}/package/2006/relationships"><Relationship Id="rId1" Type="${OFFICE}/officeDocument/2006/relationships/${type}" Target="${target}"/></Relationships>`
const contents = (...parts: [name: string, type: string][]) =>
  `${head}<Types xmlns="${OFFICE}/package/2006/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>`
  + `${parts.map(([name, type]) => `<Override PartName="/${name}" ContentType="application/vnd.openxmlformats-officedocument.${type}+xml"/>`).join('')}</Types>`

/** Creates a spreadsheet with one row per line. */
export const toExcel = (lines: readonly string[]) => zip({
  '[Content_Types].xml': contents(['xl/workbook.xml', 'spreadsheetml.sheet.main'], ['xl/worksheets/sheet1.xml', 'spreadsheetml.worksheet']),
  '_rels/.rels': relation('officeDocument', 'xl/workbook.xml'),
  'xl/workbook.xml': `${head}<workbook xmlns="${OFFICE}/spreadsheetml/2006/main" xmlns:r="${OFFICE}/officeDocument/2006/relationships"><sheets><sheet name="Sheet1" sheetId="1" r:id="rId1"/></sheets></workbook>`,
  'xl/_rels/workbook.xml.rels': relation('worksheet', 'worksheets/sheet1.xml'),
  'xl/worksheets/sheet1.xml': `${head}<worksheet xmlns="${OFFICE}/spreadsheetml/2006/main"><sheetData>`
    + `${lines.map((line, place) => `<row r="${place + 1}"><c r="A${place + 1}" t="inlineStr"><is><t>${escape(line)}</t></is></c></row>`).join('')}</sheetData></worksheet>`,
})

export const toWord = (lines: readonly string[]) => zip({
  '[Content_Types].xml': contents(['word/document.xml', 'wordprocessingml.document.main']),
  '_rels/.rels': relation('officeDocument', 'word/document.xml'),
  'word/document.xml': `${head}<w:document xmlns:w="${OFFICE}/wordprocessingml/2006/main"><w:body>`
    + `${lines.map(line => `<w:p><w:r><w:t>${escape(line)}</w:t></w:r></w:p>`).join('')}</w:body></w:document>`,
})

/** Creates an uncompressed ZIP file. */
function zip(files: Record<string, string>) {
  const parts: Buffer[] = []
  const index: Buffer[] = []
  let at = 0
  for (const [name, text] of Object.entries(files)) {
    const [path, data] = [Buffer.from(name), Buffer.from(text)]
    const entry = Buffer.alloc(26) // the header fields that the local and the central directory share
    entry.writeUInt16LE(20, 0)
    entry.writeUInt16LE(0x5C21, 8)
    entry.writeUInt32LE(crc32(data), 10)
    entry.writeUInt32LE(data.length, 14)
    entry.writeUInt32LE(data.length, 18)
    entry.writeUInt16LE(path.length, 22)
    const rest = Buffer.alloc(14)
    rest.writeUInt32LE(at, 10)
    parts.push(Buffer.from('PK\x03\x04'), entry, path, data)
    index.push(Buffer.from('PK\x01\x02\x14\x00', 'latin1'), entry, rest, path)
    at += 4 + entry.length + path.length + data.length
  }
  const list = Buffer.concat(index)
  const end = Buffer.alloc(22)
  end.write('PK\x05\x06')
  end.writeUInt16LE(parts.length / 4, 8)
  end.writeUInt16LE(parts.length / 4, 10)
  end.writeUInt32LE(list.length, 12)
  end.writeUInt32LE(at, 16)
  return new Uint8Array(Buffer.concat([...parts, list, end]))
}
