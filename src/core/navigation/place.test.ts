// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { useApp } from '../stores/app'
import { useKovraNav } from './nav'
import { rememberPlace } from './place'

const focus = (name: string) => document.querySelector<HTMLElement>(name)?.focus()

test.each([
  ['who writes on in the same field', () => {}, true],
  ['whose field closes', () => focus('button'), true],
  ['who writes in another field', () => focus('textarea'), false],
  ['who chooses in another dialog', () => focus('[role=dialog] button'), false],
  ['who opens another chat', () => useApp.getState().selectConversation('b'), false],
  ['who opens another page', () => useKovraNav.getState().go({ name: 'documents' }), false],
])('a late answer meets a person %s', (_, act, opens) => {
  document.body.innerHTML = '<input><textarea></textarea><button></button><div role="dialog"><button></button></div>'
  focus('input')
  const isSamePlace = rememberPlace()
  act()
  expect(isSamePlace()).toBe(opens)
})

test('a person who goes on in the same dialog is still there', () => {
  document.body.innerHTML = '<div role="dialog"><textarea></textarea><button></button></div>'
  focus('button')
  const isSamePlace = rememberPlace()
  focus('textarea')
  expect(isSamePlace()).toBe(true)
})
