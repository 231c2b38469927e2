import { Editor } from '@tiptap/core'
import { Collaboration } from '@tiptap/extension-collaboration'
import { StarterKit } from '@tiptap/starter-kit'
import * as Y from 'yjs'
import { fromBase64, toBase64 } from '../../src/core/rules/bytes'

/** The editing library on the server's socket, and nothing else. */
export function showDocument(ticket: string, documentId: string): void {
  const doc = new Y.Doc()
  const socket = new WebSocket(`/ws?t=${ticket}`)
  const send = (frame: object) => socket.send(JSON.stringify({ documentId, ...frame }))
  socket.onmessage = ({ data }) => {
    const { type, stateB64, updateB64 } = JSON.parse(data)
    if (type === 'hello') send({ type: 'doc.subscribe' })
    if (type === 'doc.sync' || type === 'doc.update') Y.applyUpdate(doc, fromBase64(stateB64 ?? updateB64), socket)
  }
  doc.on('update', (update, origin) => origin === socket || send({ type: 'doc.update', updateB64: toBase64(update) }))
  const element = Object.assign(document.createElement('main'), {
    style: 'width: 720px; height: 100vh; overflow: auto',
  })
  document.body.replaceChildren(element)
  const extensions = [
    StarterKit.configure({ undoRedo: false, trailingNode: false }),
    Collaboration.configure({ document: doc }),
  ]
  new Editor({ element, extensions })
}
