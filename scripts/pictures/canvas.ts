import { mkdir } from 'node:fs/promises'
import { dirname } from 'node:path'
import { fileURLToPath } from 'node:url'
import sharp, { type Sharp } from 'sharp'

export function draw(shapes: string, viewBox: string, width: number, height = width): Sharp {
  const frame = `xmlns="http://www.w3.org/2000/svg" viewBox="${viewBox}" width="${width}" height="${height}"`
  return sharp(Buffer.from(`<svg ${frame}>${shapes}</svg>`))
}

export async function publish(address: string, picture: Sharp): Promise<void> {
  const file = fileURLToPath(new URL(`../../public${address}`, import.meta.url))
  await mkdir(dirname(file), { recursive: true })
  await picture.toFile(file)
}
