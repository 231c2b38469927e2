// The two ways in which files are handed to a message or an e-mail: a chooser, and a drop.
import { type DragEvent, useRef, useState } from 'react'

type TakeFiles = (files: File[]) => void

/** Draw `input` anywhere; `choose` opens it. */
export function useFileChooser(onFiles: TakeFiles) {
  const element = useRef<HTMLInputElement>(null)
  const input = (
    <input
      ref={element}
      type="file"
      multiple
      hidden
      onChange={({ target }) => {
        onFiles([...(target.files ?? [])])
        // Or choosing the same file again would be no change.
        target.value = ''
      }}
    />
  )
  return { input, choose: () => element.current?.click() }
}

const ifFiles = (handle: (event: DragEvent) => void) => (event: DragEvent) => {
  if (!event.dataTransfer.types.includes('Files')) return
  event.preventDefault()
  handle(event)
}

export function useFileDrop(onFiles: TakeFiles) {
  // Counted, since a drag enters each child before it leaves the parent.
  const [depth, setDepth] = useState(0)
  const handlers = {
    onDragEnter: ifFiles(() => setDepth((entered) => entered + 1)),
    onDragLeave: ifFiles(() => setDepth((entered) => Math.max(0, entered - 1))),
    onDragOver: ifFiles(({ dataTransfer }) => {
      dataTransfer.dropEffect = 'copy'
    }),
    onDrop: ifFiles(({ dataTransfer }) => {
      setDepth(0)
      onFiles([...dataTransfer.files])
    }),
  }
  return { dragging: depth > 0, handlers }
}
