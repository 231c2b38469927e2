import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { RequirementDocument } from '@/core/api/live/requirements'
import { wouldLose } from '@/core/device/unsaved'
import { useLocale } from '@/core/i18n'
import { normalizeRequirementDocument } from '@/core/rules/live/material-records'
import { requirementsApi } from './api'
import { RequirementDetailPanel } from './detail-panel'
import { speakersObjection } from './speakers'
import { REQUIREMENT_POLL_MS } from './use-requirement'

beforeEach(() => {
  useLocale.setState({ locale: 'en' })
  vi.useFakeTimers()
})
afterEach(() => {
  cleanup()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const documentAt = (currentVersion: number, status = 'transcribing', text = `rule of ${currentVersion}`) =>
  normalizeRequirementDocument({
    requirement: { id: 'r', currentVersion },
    content: { rules: [{ id: 'a', text }] },
    materials: [{ id: 'm', status }],
    permissions: { canManage: true, canEdit: true },
  }) ?? expect.fail()

const pass = (milliseconds = 0) => act(() => vi.advanceTimersByTimeAsync(milliseconds))
async function press(name: string) {
  fireEvent.click(screen.getByRole('button', { name }))
  await pass()
}

async function opened(first: RequirementDocument) {
  const detail = vi.spyOn(requirementsApi, 'detail').mockResolvedValue(first)
  vi.spyOn(requirementsApi, 'confirm').mockResolvedValue(first.requirement)
  render(<RequirementDetailPanel id="r" onOpen={() => {}} />)
  await pass()
  return detail
}

test('rule 1: a change is reported as made though its reload fails, and the reload is tried again', async () => {
  const detail = await opened(documentAt(1, 'extracted'))
  detail.mockRejectedValueOnce(new Error()).mockResolvedValue(documentAt(2, 'extracted'))
  await press('Confirm version 1')
  screen.getByText('Version 1 confirmed')
  expect(screen.queryByRole('alert')).toBeNull()
  await pass(REQUIREMENT_POLL_MS)
  screen.getByText('rule of 2')
  await pass(3 * REQUIREMENT_POLL_MS)
  expect(detail).toHaveBeenCalledTimes(3)
})

test('rules 2 and 3: a slow poll does not undo a newer answer, and polls end with the panel', async () => {
  const detail = await opened(documentAt(1))
  const slow = new Promise<RequirementDocument>((answer) =>
    setTimeout(answer, REQUIREMENT_POLL_MS + 100, documentAt(1)),
  )
  detail.mockReturnValueOnce(slow).mockResolvedValue(documentAt(2))
  await pass(REQUIREMENT_POLL_MS)
  await press('Confirm version 1')
  await pass(100)
  screen.getByText('rule of 2')
  cleanup()
  await pass(3 * REQUIREMENT_POLL_MS)
  expect(detail).toHaveBeenCalledTimes(3)
})

test.each([
  ['the open item', 'theirs', 1],
  ['something else', 'rule of 1', 2],
])('after a poll brought a change of %s, a save names the right base', async (_, text, base) => {
  const detail = await opened(documentAt(1))
  const edit = vi.spyOn(requirementsApi, 'edit').mockRejectedValue(new Error())
  await press('Edit items')
  await press('Edit')
  detail.mockResolvedValue(documentAt(2, 'extracted', text))
  await pass(REQUIREMENT_POLL_MS)
  await press('Save')
  await press('Save')
  expect(edit.mock.calls.map(([, baseVersion]) => baseVersion)).toEqual([base, 2])
})

test('a text that was left unsaved is there again, beside the one that took its place', async () => {
  await opened(documentAt(1, 'extracted'))
  await press('Edit items')
  await press('Edit')
  fireEvent.change(screen.getByRole('textbox'), { target: { value: 'mine' } })
  fireEvent.click(screen.getAllByRole('button', { name: 'Add' })[0] ?? expect.fail())
  cleanup()
  expect(wouldLose()).toBe(true)
  await opened(documentAt(1, 'extracted'))
  await press('Edit items')
  expect(screen.getByRole<HTMLTextAreaElement>('textbox').value).toBe('mine')
  fireEvent.keyDown(screen.getByRole('textbox'), { key: 'Escape' })
  screen.getByText('rule of 1')
})

test('“Done” saves all open texts in one change, and stays when it is refused', async () => {
  await opened(documentAt(1, 'extracted'))
  const edit = vi.spyOn(requirementsApi, 'edit').mockRejectedValueOnce(new Error())
  await press('Edit items')
  await press('Edit')
  fireEvent.change(screen.getByRole('textbox'), { target: { value: 'mine' } })
  fireEvent.click(screen.getAllByRole('button', { name: 'Add' })[1] ?? expect.fail())
  fireEvent.change(screen.getAllByRole('textbox')[0] ?? expect.fail(), { target: { value: 'new' } })
  await press('Done')
  screen.getByRole('alert')
  expect(screen.getAllByRole<HTMLTextAreaElement>('textbox').map(({ value }) => value)).toEqual(['new', 'mine'])
  edit.mockResolvedValue({ requirement: documentAt(2).requirement, version: 2, written: true, summary: null })
  await press('Done')
  screen.getByText('Saved as version 2')
  const upsert = [
    { block: 'rules', id: 'a', text: 'mine' },
    { block: 'rules', text: 'new' },
  ]
  expect(edit).toHaveBeenLastCalledWith('r', 1, { upsert })
  expect([screen.queryByRole('textbox'), wouldLose()]).toEqual([null, false])
})

test('names that a colleague’s forestalled stand nowhere as if they were saved, nor in a correction', async () => {
  const withRecording = (status: string, speakers: unknown) =>
    normalizeRequirementDocument({
      requirement: { id: 'r', currentVersion: 1 },
      materials: [{ id: 'm', status, audio: { canTranscript: true, speakers } }],
      permissions: { canManage: true, canEdit: true },
    }) ?? expect.fail()
  const transcriptWith = (name: string | null) =>
    ({ keyterms: [], segments: [], speakers: [{ label: 'A', name, side: 'customer', lines: [] }] }) as never
  const transcript = vi.spyOn(requirementsApi, 'transcript').mockResolvedValue(transcriptWith(null))
  const detail = await opened(withRecording('awaiting_speakers', null))
  fireEvent.click(screen.getAllByRole('button', { name: 'Name speakers' })[0] ?? expect.fail())
  await pass()
  fireEvent.change(screen.getByRole('textbox'), { target: { value: 'mine' } })
  detail.mockResolvedValue(withRecording('extracted', [{ label: 'A', name: 'theirs', side: 'customer' }]))
  transcript.mockResolvedValue(transcriptWith('theirs'))
  vi.spyOn(requirementsApi, 'setSpeakers').mockRejectedValue(new Error())
  await press('Done, extract')
  await pass()
  screen.getByText(/^theirs/)
  await press('Correct speakers')
  expect(screen.getByRole<HTMLInputElement>('textbox').value).toBe('theirs')
})

test.each(['Save', 'Done'])(
  'words that are typed while “%s” waits for its answer stay open, and are saved next',
  async (way) => {
    await opened(documentAt(1, 'extracted'))
    const saved = { requirement: documentAt(2).requirement, version: 2, written: true, summary: null }
    const edit = vi.spyOn(requirementsApi, 'edit').mockImplementation(async () => {
      await new Promise((answer) => setTimeout(answer, 100))
      return saved
    })
    await press('Edit items')
    await press('Edit')
    const write = (value: string) => fireEvent.change(screen.getByRole('textbox'), { target: { value } })
    write('mine')
    await press(way)
    // As it was at first: for the list that is a change now.
    write('rule of 1')
    await pass(100)
    screen.getByText('Saved as version 2')
    await press('Done')
    await pass(100)
    expect(edit.mock.calls.map(([, , patch]) => patch)).toMatchObject([
      { upsert: [{ text: 'mine' }] },
      { upsert: [{ text: 'rule of 1' }] },
    ])
    expect(screen.queryByRole('textbox')).toBeNull()
  },
)

test.each(['soon', 'late'])(
  'a new item whose answer was lost, and which the list shows %s, is kept once',
  async (when) => {
    const detail = await opened(documentAt(1, 'extracted'))
    const edit = vi.spyOn(requirementsApi, 'edit').mockRejectedValue(new Error())
    const arrived = documentAt(2, 'extracted')
    arrived.content.rules?.push({ id: 'b', text: 'mine', sources: [], confirmed: true })
    await press('Edit items')
    fireEvent.click(screen.getAllByRole('button', { name: 'Add' })[1] ?? expect.fail())
    const write = (value: string) => fireEvent.change(screen.getByRole('textbox'), { target: { value } })
    write('mine')
    if (when === 'soon') {
      detail.mockResolvedValue(arrived)
      await press('Save')
      screen.getByText('Saved')
      expect([edit.mock.calls.length, screen.queryByRole('textbox')]).toEqual([1, null])
      return
    }
    detail.mockRejectedValue(new Error())
    await press('Save')
    detail.mockResolvedValue(arrived)
    await pass(REQUIREMENT_POLL_MS)
    write('better')
    await press('Save')
    expect(edit).toHaveBeenLastCalledWith('r', 2, { upsert: [{ block: 'rules', id: 'b', text: 'better' }] })
  },
)

const ANN = { name: 'Ann', side: 'customer' } as const

test.each([
  [{ a: ANN, b: { side: 'other' } }, null, null],
  [{ a: ANN, b: { name: ' ', side: 'kovra' } }, null, 'live.req.sp.needName'],
  [{ a: { name: 'Ann', side: 'kovra' } }, null, 'live.req.sp.needCustomer'],
  [{ a: { ...ANN, name: ' Ann ' } }, { a: ANN }, 'live.req.sp.unchanged'],
] as const)('speakers %j', (naming, before, objection) => expect(speakersObjection(naming, before)).toBe(objection))
