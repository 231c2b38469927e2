import type { RemoteApp } from '@/core/api/computers/desktops'
import type { Link } from '../link'
import type { Size } from './rfb'

export const FULL_SIZE: Size = { width: 1280, height: 800 }

/** Pixels in the order R G B x. */
export interface Picture extends Size {
  pixels: Buffer
}

/** An RFB server with the applications that it shows. */
export interface Screen {
  /** Speaks to the link until that closes. Hand the result the viewer's messages, whole and one at a time. */
  connect(link: Link, mayControl: () => boolean): (message: Buffer) => void
  apps(): RemoteApp[]
  /** Shows one application alone, which wakes it, or with `null` the whole desktop. */
  show(appId: string | null, size: Size): Promise<void>
  capture(): Promise<Picture>
  readClipboardImage(): Promise<Buffer | null>
  writeClipboardImage(png: Buffer): Promise<void>
  close(): void
}
