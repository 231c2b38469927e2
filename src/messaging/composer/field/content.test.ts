// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { type MentionResolver, renderEditableText } from './content'
import { caretTextOffset, serializeEditable } from './serialize'

const resolve: MentionResolver = (id) =>
  ['ann', 'bo'].includes(id) ? { name: `<b>${id}</b>`, initial: 'X', kind: 'human' } : undefined

function fieldWith(text: string) {
  const root = document.createElement('div')
  renderEditableText(root, text, resolve)
  root.append(document.createElement('br'))
  return root
}

test.each([
  ['a word, a mention and a shortcode', 'hi @ann (smile)', 2],
  ['an unknown id, and "all" in capitals', '@nobody @ALL @all', 1],
  ['an e-mail address', 'me@ann.example', 0],
  ['two mentions without a blank', '@ann@bo', 2],
  ['code keeps the shortcodes as they were written', 'if (OK) f(pi)', 2],
  ['empty lines, also at the end', '\na\n\n@bo\n', 1],
  ['markup, in the text or in a name', '<b>x</b> @ann', 1],
])('a text comes back as it went in: %s', (_, text, atoms) => {
  const root = fieldWith(text)
  expect(serializeEditable(root)).toBe(text)
  expect(root.querySelectorAll('[data-mention-id], [data-skype-emoji]')).toHaveLength(atoms)
  expect(root.querySelector('b')).toBeNull()
})

test('words typed against a chip leave it a mention', () => {
  const root = fieldWith('@ann')
  const after = new Text('look')
  root.firstChild?.after(after)
  root.prepend('hey')
  expect(serializeEditable(root)).toBe('hey @ann look')
  expect(caretTextOffset(root, after, 2)).toBe('hey @ann lo'.length)
})

test('the blocks that a browser makes are lines, and the caret is counted by the same rules', () => {
  const root = document.createElement('div')
  root.innerHTML = 'a<br><div>b<img></div><div><br></div><p>c</p>'
  expect(serializeEditable(root)).toBe('a\nb\n\nc')
  expect(caretTextOffset(root, root, 2)).toBe(2)
  expect(caretTextOffset(root, root.querySelector('p')?.firstChild ?? root, 1)).toBe(6)
})
