// What this device remembers about remote desktops.
import { readStored, writeStored } from '@/core/storage'

export interface Size {
  width: number
  height: number
}

/** The first value is the default, and `next` goes round in this order. */
function choice<const Value extends string>(key: string, values: [Value, ...Value[]]) {
  return {
    values,
    read: () => values.find((value) => value === readStored(key)) ?? values[0],
    next: (value: Value) => values[values.indexOf(value) + 1] ?? values[0],
    save(value: Value): Value {
      writeStored(key, value)
      return value
    },
  }
}

export const preferences = {
  quality: choice('kovra.desktop.quality', ['auto', 'hd', 'smooth']),
  pointerMode: choice('kovra.desktop.pointerMode', ['trackpad', 'direct']),
  trackpadPad: choice('kovra.desktop.trackpadPad', ['auto', 'show', 'hide']),
  sensitivity: choice('kovra.desktop.trackpadSensitivity', ['normal', 'fast', 'slow']),
  fitAppViewport: choice('kovra.desktop.fitAppViewport', ['0', '1']),
}

type Chosen<Name extends keyof typeof preferences> = (typeof preferences)[Name]['values'][number]
export type DesktopQualityPreset = Chosen<'quality'>
export type PointerMode = Chosen<'pointerMode'>
export type TrackpadPadMode = Chosen<'trackpadPad'>
export type TrackpadSensitivity = Chosen<'sensitivity'>

const DEFAULT_DESKTOP_FRAME: Size = { width: 1280, height: 800 }
const MAX_SIDE = 4096

const frameKey = (computerId: string) => `kovra.desktop.frame.${computerId}`

/** So that the box has the picture's shape before the picture comes. */
export function readStoredFrame(computerId: string): Size {
  const [, width = 0, height = 0] = /^(\d+)x(\d+)$/.exec(readStored(frameKey(computerId)) ?? '')?.map(Number) ?? []
  const isPlausible = width >= 320 && height >= 240 && Math.max(width, height) <= MAX_SIDE
  return isPlausible ? { width, height } : DEFAULT_DESKTOP_FRAME
}

export const storeFrame = (computerId: string, { width, height }: Size) =>
  writeStored(frameKey(computerId), `${width}x${height}`)
