import { AVATAR_MAX_BYTES, AVATAR_MAX_EDGE_PX, AvatarError } from '@/core/rules/employees/avatars'

const JPEG_QUALITY = 0.88

/** The middle square of a picture as a small JPEG. Nothing is enlarged. */
export async function prepareAvatarUpload(file: Blob): Promise<Blob> {
  if (file.size > AVATAR_MAX_BYTES) throw new AvatarError('avatar_too_large')
  const image = new Image()
  image.src = URL.createObjectURL(file)
  try {
    const encoding = image.decode().then(() => encodeMiddleSquare(image))
    const picture = await encoding.catch(() => null)
    if (!picture) throw new AvatarError('avatar_format')
    return picture
  } finally {
    URL.revokeObjectURL(image.src)
  }
}

async function encodeMiddleSquare(image: HTMLImageElement): Promise<Blob | null> {
  const { naturalWidth: width, naturalHeight: height } = image
  const side = Math.min(width, height)
  const out = Math.min(AVATAR_MAX_EDGE_PX, side)
  const canvas = Object.assign(document.createElement('canvas'), { width: out, height: out })
  const context = canvas.getContext('2d')
  if (!context || side === 0) return null
  // A JPEG has no transparency: what shows through would turn black.
  context.fillStyle = '#ffffff'
  context.fillRect(0, 0, out, out)
  context.imageSmoothingQuality = 'high'
  context.drawImage(image, (width - side) / 2, (height - side) / 2, side, side, 0, 0, out, out)
  return new Promise((resolve) => canvas.toBlob(resolve, 'image/jpeg', JPEG_QUALITY))
}
