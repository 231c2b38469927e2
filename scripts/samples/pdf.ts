// A PDF whose Chinese font is named but not embedded, as in many invoices: only a renderer with character maps shows it.

export interface PdfPage {
  title: string
  lines: string[]
  /** Red, green and blue, from 0 to 1. */
  colour: string
}

const FONT = `<< /Type /Font /Subtype /Type0 /BaseFont /STSong-Light /Encoding /UniGB-UCS2-H /DescendantFonts [
<< /Type /Font /Subtype /CIDFontType0 /BaseFont /STSong-Light /W [1 95 500]
/CIDSystemInfo << /Registry (Adobe) /Ordering (GB1) /Supplement 2 >>
/FontDescriptor << /Type /FontDescriptor /FontName /STSong-Light /Flags 6 /FontBBox [-25 -254 1000 880]
/ItalicAngle 0 /Ascent 880 /Descent -120 /CapHeight 880 /StemV 93 >> >> ] >>`

const text = (words: string, size: number, y: number) =>
  `BT /F1 ${size} Tf 48 ${y} Td <${Buffer.from(words, 'utf16le').swap16().toString('hex')}> Tj ET`

function drawing({ title, lines, colour }: PdfPage): string {
  const bowl = '110 470 m 110 380 150 345 180 340 c 180 328 l 240 328 l 240 340 l 270 345 310 380 310 470 c f'
  const words = [text(title, 26, 226), ...lines.map((line, index) => text(line, 13, 186 - index * 24))]
  return ['0.96 0.95 0.92 rg 0 280 420 315 re f', `${colour} rg ${bowl}`, '0.1 0.14 0.18 rg', ...words].join('\n')
}

export function pdf(pages: PdfPage[]): Buffer {
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    `<< /Type /Pages /Count ${pages.length} /Kids [${pages.map((_, index) => `${4 + index * 2} 0 R`).join(' ')}] >>`,
    FONT,
    ...pages.flatMap((page, index) => [
      `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 420 595] /Resources << /Font << /F1 3 0 R >> >> /Contents ${5 + index * 2} 0 R >>`,
      `<< /Length ${drawing(page).length} >>\nstream\n${drawing(page)}\nendstream`,
    ]),
  ]
  let file = '%PDF-1.4\n'
  let table = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n`
  for (const [index, object] of objects.entries()) {
    table += `${String(file.length).padStart(10, '0')} 00000 n \n`
    file += `${index + 1} 0 obj\n${object}\nendobj\n`
  }
  return Buffer.from(
    `${file}${table}trailer\n<< /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${file.length}\n%%EOF\n`,
  )
}
