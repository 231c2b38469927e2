// @vitest-environment happy-dom
import { afterEach, expect, test } from 'vitest'
import { hasUnsaved, noteSaving } from './unsaved'

function typeInto(html: string, text: string) {
  document.body.innerHTML = html
  const field = document.querySelector<HTMLInputElement | HTMLTextAreaElement>('[autofocus]')
  if (!field) throw new Error('No field')
  field.focus()
  type(field, text)
  return field
}

function type(field: HTMLInputElement | HTMLTextAreaElement, text: string) {
  field.value = text
  field.dispatchEvent(new Event('input', { bubbles: true }))
}

afterEach(() => {
  document.body.innerHTML = ''
})

test.each([
  ['<input autofocus value="Old">', 'Old'],
  ['<input autofocus type="search">', 'kiln'],
  ['<search><input autofocus></search>', 'kiln'],
  ['<form data-kept><textarea autofocus></textarea></form>', 'kept elsewhere'],
])('nothing is lost in %s with %j', (html, text) => {
  typeInto(html, text)
  expect(hasUnsaved()).toBe(false)
})

test('typed text counts where it stands, until its own form is saved or its field is gone', () => {
  const field = typeInto('<form><input autofocus></form><aside><input></aside>', 'ok')
  const [form, aside] = document.body.children
  expect([document, form, aside].map((each) => hasUnsaved(each))).toEqual([true, true, false])
  noteSaving(aside ?? null)()
  const noteSaved = noteSaving(form ?? null)
  type(field, 'ok, and more')
  noteSaved()
  expect(hasUnsaved()).toBe(true)
  noteSaving(form ?? null)()
  expect(hasUnsaved()).toBe(false)
  type(field, 'later')
  field.remove()
  expect(hasUnsaved()).toBe(false)
})
