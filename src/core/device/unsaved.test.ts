// @vitest-environment happy-dom
import { afterEach, expect, test } from 'vitest'
import { hasUnsaved, noteSaved } from './unsaved'

function typeInto(html: string, text: string) {
  document.body.innerHTML = html
  const field = document.querySelector<HTMLInputElement | HTMLTextAreaElement>('[autofocus]')
  if (!field) throw new Error('No field')
  field.focus()
  field.value = text
  field.dispatchEvent(new Event('input', { bubbles: true }))
  return field
}

afterEach(() => {
  document.body.innerHTML = ''
})

test.each<[string, string, string]>([
  ['<input autofocus value="Old">', 'Old', ''],
  ['<input autofocus type="search">', 'kiln', ''],
  ['<search><input autofocus></search>', 'kiln', ''],
  ['<form data-kept><textarea autofocus></textarea></form>', 'kept elsewhere', ''],
  ['<textarea autofocus></textarea>', 'Line 1\nLine "2" ', '{"body":"Line 1\\nLine \\"2\\""}'],
  ['<input autofocus type="number">', '12', '{"seats":12,"name":"x"}'],
  ['<input autofocus>', ' Hello', '{"prefix":"hello"}'],
])('nothing is lost in %s with %j once the server has taken %s', (html, text, sent) => {
  typeInto(html, text)
  noteSaved(sent)
  expect(hasUnsaved()).toBe(false)
})

test('typed text counts where it stands, until its field is gone, whatever else is sent', () => {
  const field = typeInto('<section><input autofocus></section><aside></aside>', 'ok')
  noteSaved('{"body":"looks ok to me"}')
  expect([document, document.querySelector('section'), document.querySelector('aside')].map(hasUnsaved)).toEqual([
    true,
    true,
    false,
  ])
  field.remove()
  expect(hasUnsaved()).toBe(false)
})
