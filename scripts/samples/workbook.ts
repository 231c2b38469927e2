// Writes workbooks by hand: the reader that we ship can't write fills, and a file from it would only prove that it
// reads its own.
import { CFB } from '@e965/xlsx'
import { columnLetters } from '../../src/core/rules/files/sheet-geometry'

export interface Row {
  cells: (string | number)[]
  fill?: keyof typeof FILLS
  points?: number
  hidden?: boolean
}

export interface Sheet {
  name: string
  rows: Row[]
  /** Like "A1:C1". */
  merges?: string[]
}

const FILLS = { green: 'FF3F7568', mist: 'FFE4F3EA', amber: 'FFFAF0DC' }
const OPEN_XML = 'http://schemas.openxmlformats.org'
const MAIN = `xmlns="${OPEN_XML}/spreadsheetml/2006/main"`
const RELATION = `${OPEN_XML}/officeDocument/2006/relationships`

const each = <Item>(items: Item[], write: (item: Item, number: number) => string) =>
  items.map((item, index) => write(item, index + 1)).join('')

function rowXml({ cells, fill, points, hidden }: Row, row: number): string {
  const style = fill ? ` s="${Object.keys(FILLS).indexOf(fill) + 1}"` : ''
  const content = each(cells, (value, column) => {
    const start = `<c r="${columnLetters(column - 1)}${row}"${style}`
    if (typeof value === 'number') return `${start}><v>${value}</v></c>`
    return `${start} t="inlineStr"><is><t>${value.replaceAll('&', '&amp;').replaceAll('<', '&lt;')}</t></is></c>`
  })
  return `<row r="${row}"${points ? ` ht="${points}" customHeight="1"` : ''}${hidden ? ' hidden="1"' : ''}>${content}</row>`
}

function sheetXml({ rows, merges }: Sheet): string {
  const merged = merges ? `<mergeCells>${each(merges, (ref) => `<mergeCell ref="${ref}"/>`)}</mergeCells>` : ''
  return `<worksheet ${MAIN}><sheetData>${each(rows, rowXml)}</sheetData>${merged}</worksheet>`
}

function stylesXml(): string {
  const colours = Object.values(FILLS)
  const fills = each(
    colours,
    (rgb) => `<fill><patternFill patternType="solid"><fgColor rgb="${rgb}"/></patternFill></fill>`,
  )
  // The format reserves the first two fills.
  const reserved = each(['none', 'gray125'], (type) => `<fill><patternFill patternType="${type}"/></fill>`)
  const formats = each(colours, (_, number) => `<xf numFmtId="0" fillId="${number + 1}" applyFill="1"/>`)
  return `<styleSheet ${MAIN}><fonts><font><sz val="11"/></font></fonts><fills>${reserved}${fills}</fills><borders><border/></borders><cellXfs><xf numFmtId="0" fillId="0"/>${formats}</cellXfs></styleSheet>`
}

export function workbook(sheets: Sheet[]): Buffer {
  const parts = [
    ...sheets.map((sheet, index) => ({
      type: 'worksheet',
      path: `worksheets/sheet${index + 1}.xml`,
      xml: sheetXml(sheet),
    })),
    { type: 'styles', path: 'styles.xml', xml: stylesXml() },
  ]
  const relations = (targets: { type: string; path: string }[]) =>
    `<Relationships xmlns="${OPEN_XML}/package/2006/relationships">${each(targets, ({ type, path }, number) => `<Relationship Id="rId${number}" Type="${RELATION}/${type}" Target="${path}"/>`)}</Relationships>`
  const types = each(
    [{ type: 'sheet.main', path: 'workbook.xml' }, ...parts],
    ({ type, path }) =>
      `<Override PartName="/xl/${path}" ContentType="application/vnd.openxmlformats-officedocument.spreadsheetml.${type}+xml"/>`,
  )
  const files = {
    '[Content_Types].xml': `<Types xmlns="${OPEN_XML}/package/2006/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>${types}</Types>`,
    '_rels/.rels': relations([{ type: 'officeDocument', path: 'xl/workbook.xml' }]),
    'xl/_rels/workbook.xml.rels': relations(parts),
    'xl/workbook.xml': `<workbook ${MAIN} xmlns:r="${RELATION}"><sheets>${each(sheets, ({ name }, number) => `<sheet name="${name}" sheetId="${number}" r:id="rId${number}"/>`)}</sheets></workbook>`,
    ...Object.fromEntries(parts.map(({ path, xml }) => [`xl/${path}`, xml])),
  }
  const archive = CFB.utils.cfb_new()
  for (const [path, xml] of Object.entries(files)) CFB.utils.cfb_add(archive, path, Buffer.from(xml))
  return Buffer.from(CFB.write(archive, { fileType: 'zip', compression: true }))
}
