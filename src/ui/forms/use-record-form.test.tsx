import { act, fireEvent, renderHook, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useRecordForm } from './use-record-form'

test('a save keeps what colleagues save while it asks whether to replace their text', async () => {
  const opened = { name: 'Kiln', notes: 'Old' }
  const { result } = renderHook(() => useRecordForm(opened, (record) => record))
  act(() => result.current.change({ notes: 'Mine' }))
  let stored = { ...opened, notes: 'Theirs' }
  const save = () => result.current.readNewest(async () => stored, 'notes').then(result.current.over)
  const answer = async (name: string) => fireEvent.click(await screen.findByRole('button', { name }))

  const saved = save()
  await screen.findByText(/Theirs/)
  stored = { name: 'Kiln 3', notes: 'Newer' }
  await answer('替换')
  await screen.findByText(/Newer/)
  await answer('替换')
  expect(await saved).toEqual({ name: 'Kiln 3', notes: 'Mine' })

  const declined = expect(save()).rejects.toThrow()
  await answer('取消')
  await declined

  // The answer to the first save was lost, and the server had trimmed the text.
  stored = { name: 'Kiln', notes: 'Mine' }
  act(() => result.current.change({ notes: 'Mine\n' }))
  await save()
})
