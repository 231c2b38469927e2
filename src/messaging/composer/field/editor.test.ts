// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { createEditor } from './editor'

test('drawn again once the people are known, a text keeps its caret and what is being composed', () => {
  const known = new Map<string, { name: string; initial: string; kind: 'human' }>()
  const root = document.createElement('div')
  document.body.append(root)
  const editor = createEditor(root, 'hi @ann', { resolveMention: (id) => known.get(id), onChange() {} })
  const stop = editor.listen()
  editor.replaceRange({ start: 2, end: 2 }, '!')
  known.set('ann', { name: 'Ann', initial: 'A', kind: 'human' })

  root.dispatchEvent(new Event('compositionstart'))
  const composed = root.firstChild
  editor.setValue('hi! @ann')
  expect(root.firstChild).toBe(composed)

  root.dispatchEvent(new Event('compositionend'))
  expect([editor.hasChipAt(4), editor.getCaretOffset()]).toEqual([true, 3])
  stop()
})
