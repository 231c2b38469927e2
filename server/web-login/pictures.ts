import { randomInt } from 'node:crypto'

const picture = (size: string, content: string) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${size}"><rect width="100%" height="100%" fill="#fff"/>${content}</svg>`)}`

export function captchaPicture(digits: string): string {
  const turns = [...digits].map(() => randomInt(-18, 18)).join(' ')
  const scratch = `<path d="M4 ${randomInt(8, 28)}Q48 ${randomInt(36)} 96 ${randomInt(8, 28)}" fill="none" stroke="#9ab"/>`
  const text = `<text x="14" y="26" rotate="${turns}" font-family="serif" font-size="24" letter-spacing="6" fill="#345">${digits}</text>`
  return picture('100 36" width="100" height="36', scratch + text)
}

/** It looks like a QR code and holds nothing: the example site has no app to scan it with. */
export function qrPicture(): string {
  const size = 25
  const eyes = [
    [0, 0],
    [size - 7, 0],
    [0, size - 7],
  ] as const
  let squares = ''
  for (let y = 0; y < size; y++) {
    for (let x = 0; x < size; x++) {
      const ring = Math.min(...eyes.map(([left, top]) => Math.max(Math.abs(x - left - 3), Math.abs(y - top - 3))))
      if (ring > 4 ? randomInt(2) : ring !== 2 && ring !== 4) squares += `M${x + 2} ${y + 2}h1v1h-1z`
    }
  }
  return picture(`${size + 4} ${size + 4}`, `<path d="${squares}" shape-rendering="crispEdges"/>`)
}
