// Reads a workbook and nothing more: the first rows go to the page at once, the others after them.
import { read, type WorkSheet } from '@e965/xlsx'

addEventListener('message', async ({ data: url }) => {
  const bytes = await (await fetch(url)).arrayBuffer()
  const { Sheets } = read(bytes, { dense: true, cellStyles: true, cellFormula: false, cellHTML: false })
  const rows = Object.values<WorkSheet>(Sheets)[0]?.['!data'] ?? []
  for (const some of [rows.slice(0, 50), rows]) postMessage(some.map((row) => row.map((cell) => cell.w).join('\t')))
})
