import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { useLocale } from '@/core/i18n'
import { holdRequests } from '@/core/stores/held-server.fixture'
import { JoinDialog } from './join-dialog'

useLocale.setState({ locale: 'en' })

const server = holdRequests()
const answer = (line: string, body: unknown, status?: number) => act(() => server.answer(line, body, status))
const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }))

async function openWith(conversations: object[]) {
  const onDone = vi.fn()
  render(<JoinDialog agent={{ id: 'yan', name: 'Yan' }} onClose={() => {}} onDone={onDone} />)
  await answer('GET /kovra/projects?status=active', { rows: [{ project: { id: 'p', name: 'Spring' } }] })
  expect(screen.getByRole('button', { name: 'Add' })).toHaveProperty('disabled', true)
  await answer('GET /kovra/projects/p/overview', { conversations })
  return onDone
}

test('joins the first group; a refusal shows, and being in already counts as done', async () => {
  const onDone = await openWith([
    { id: 'mail', kind: 'email', title: 'Boxes' },
    { id: 'launch', kind: 'group', title: 'Launch' },
  ])
  press('Add')
  await answer('POST /conversations/launch/members', { error: 'Not now' }, 409)
  expect(screen.getByRole('alert').textContent).toContain('Not now')
  expect(onDone).not.toHaveBeenCalled()

  press('Add')
  await answer('POST /conversations/launch/members', { alreadyIn: true })
  await answer('GET /conversations', [])
  expect(screen.getByRole('status').textContent).toBe('Yan is already in this chat.')
  expect(screen.queryByRole('alert')).toBeNull()
  expect(onDone).toHaveBeenCalledOnce()
})

test('a project without an open group starts one, with the project and the employee preset', async () => {
  await openWith([{ id: 'old', kind: 'group', title: 'Old', archivedAt: '2026-03-10T08:00Z' }])
  press('Start a project chat')
  fireEvent.change(screen.getByRole('textbox'), { target: { value: ' Kick-off ' } })
  press('Create group (2)')
  expect((await server.take('POST /conversations')).body).toEqual({
    title: 'Kick-off',
    members: ['yan'],
    projectId: 'p',
  })
})
