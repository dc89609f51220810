/*
 * Turns lines of text into minimal Word and Excel files, which are ZIP archives of XML parts. The
 * content types say what each main part is, and relations lead from the package to the document or
 * workbook, and from the workbook to its sheet. The parts are built as strings, then packed in the
 * order of the object's keys.
 */
import { crc32 } from 'node:zlib'

/**
 * `&` has to come first, otherwise `<` would end up as `&amp;lt;`. Quotes stay as they are, so the
 * result fits between tags but not into an attribute.
 */
const escape = (text: string) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;')
const XML_DECLARATION = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>'
const OFFICE = 'http://schemas.openxmlformats.org'
/**
 * The workbook's `r:id` relies on the fixed id `rId1`. Targets are relative to the folder of the
 * part they belong to, hence `worksheets/sheet1.xml` without `xl/`.
 */
const createRelation = (type: string, target: string) =>
  `${XML_DECLARATION}<Relationships xmlns="${OFFICE}/package/2006/relationships"><Relationship Id="rId1" Type="${OFFICE}/officeDocument/2006/relationships/${type}" Target="${target}"/></Relationships>`
const createContentTypes = (...parts: [name: string, type: string][]) =>
  `${XML_DECLARATION}<Types xmlns="${OFFICE}/package/2006/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>` +
  `${parts.map(([name, type]) => `<Override PartName="/${name}" ContentType="application/vnd.openxmlformats-officedocument.${type}+xml"/>`).join('')}</Types>`

/** Creates a spreadsheet with one row per line. */
export const toExcel = (lines: readonly string[]) =>
  zip({
    '[Content_Types].xml': createContentTypes(
      ['xl/workbook.xml', 'spreadsheetml.sheet.main'],
      ['xl/worksheets/sheet1.xml', 'spreadsheetml.worksheet'],
    ),
    '_rels/.rels': createRelation('officeDocument', 'xl/workbook.xml'),
    'xl/workbook.xml': `${XML_DECLARATION}<workbook xmlns="${OFFICE}/spreadsheetml/2006/main" xmlns:r="${OFFICE}/officeDocument/2006/relationships"><sheets><sheet name="Sheet1" sheetId="1" r:id="rId1"/></sheets></workbook>`,
    'xl/_rels/workbook.xml.rels': createRelation('worksheet', 'worksheets/sheet1.xml'),
    'xl/worksheets/sheet1.xml':
      `${XML_DECLARATION}<worksheet xmlns="${OFFICE}/spreadsheetml/2006/main"><sheetData>` +
      `${lines.map((line, index) => `<row r="${index + 1}"><c r="A${index + 1}" t="inlineStr"><is><t>${escape(line)}</t></is></c></row>`).join('')}</sheetData></worksheet>`,
  })

export const toWord = (lines: readonly string[]) =>
  zip({
    '[Content_Types].xml': createContentTypes(['word/document.xml', 'wordprocessingml.document.main']),
    '_rels/.rels': createRelation('officeDocument', 'word/document.xml'),
    'word/document.xml':
      `${XML_DECLARATION}<w:document xmlns:w="${OFFICE}/wordprocessingml/2006/main"><w:body>` +
      `${lines.map(line => `<w:p><w:r><w:t>${escape(line)}</w:t></w:r></w:p>`).join('')}</w:body></w:document>`,
  })

/** Creates an uncompressed ZIP file. */
function zip(files: Record<string, string>) {
  const parts: Buffer[] = []
  const directoryParts: Buffer[] = []
  let offset = 0
  for (const [name, text] of Object.entries(files)) {
    // ZIP lengths and offsets count bytes, not characters, so both strings are encoded before they
    // are measured.
    const [path, data] = [Buffer.from(name), Buffer.from(text)]
    // Fields that stay zero count, too: compression method 0 means stored, which is why both sizes
    // below are equal.
    const sharedHeader = Buffer.alloc(26) // the header fields that the local and the central directory share
    sharedHeader.writeUInt16LE(20, 0) // ZIP version 2.0
    // Years count from 1980: 46 × 512 + month 1 × 32 + day 1 = 0x5c21.
    sharedHeader.writeUInt16LE(0x5c21, 8) // 2026-01-01
    sharedHeader.writeUInt32LE(crc32(data), 10)
    sharedHeader.writeUInt32LE(data.length, 14) // compressed size
    sharedHeader.writeUInt32LE(data.length, 18) // original size
    sharedHeader.writeUInt16LE(path.length, 22)
    const directoryHeader = Buffer.alloc(14) // the fields that only the central directory has
    directoryHeader.writeUInt32LE(offset, 10) // where the file starts
    parts.push(Buffer.from('PK\x03\x04'), sharedHeader, path, data)
    // The signature, then the ZIP version of the program that wrote the file.
    directoryParts.push(Buffer.from('PK\x01\x02\x14\x00', 'latin1'), sharedHeader, directoryHeader, path)
    // The 4 is the signature. A 19-byte name with 100 bytes of data moves the next file by 4 + 26
    // + 19 + 100 = 149 bytes.
    offset += 4 + sharedHeader.length + path.length + data.length
  }
  const directory = Buffer.concat(directoryParts)
  const fileCount = Object.keys(files).length
  const endRecord = Buffer.alloc(22)
  endRecord.write('PK\x05\x06')
  endRecord.writeUInt16LE(fileCount, 8) // in this part of the archive
  endRecord.writeUInt16LE(fileCount, 10) // in all parts
  endRecord.writeUInt32LE(directory.length, 12)
  // After the loop, `offset` is the total size of the local entries, and the directory directly
  // follows them.
  endRecord.writeUInt32LE(offset, 16) // where the directory starts
  // Copies the bytes into an array with its own memory, as a `Buffer` can be a view of a larger
  // shared pool.
  return new Uint8Array(Buffer.concat([...parts, directory, endRecord]))
}
