// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { SEARCH_DELAY_MS, useQuickEnter, useSearch } from './search'
import { holdRequests, switchCompany } from './stores/held-server.fixture'

const server = holdRequests()

function startSearching() {
  const { result, rerender } = renderHook((text: string) => useSearch(text), { initialProps: '' })
  const type = (text: string, pauseMs = SEARCH_DELAY_MS) => {
    rerender(text)
    return act(() => vi.advanceTimersByTimeAsync(pauseMs))
  }
  const answer = (query: string, status?: number) =>
    act(() => server.answer(`GET /search?q=${query}`, { query }, status))
  return { result, type, answer }
}

test('only the newest text is asked for, and an older answer never replaces a newer one', async () => {
  const { result, type, answer } = startSearching()
  await type('  ')
  await type('t', SEARCH_DELAY_MS - 1)
  await type(' te ')
  await type('tea')
  expect(server.waiting()).toEqual(['GET /search?q=te', 'GET /search?q=tea'])

  await answer('tea')
  await answer('te')
  expect(result.current).toMatchObject({ results: { query: 'tea' }, loading: false })
})

test('results outlast the next search and its failure, but neither an emptied field nor a change of company', async () => {
  const { result, type, answer } = startSearching()
  await type('tea')
  await answer('tea')
  await type('teap')
  expect(result.current).toMatchObject({ results: { query: 'tea' }, loading: true })
  await answer('teap', 500)
  expect(result.current).toMatchObject({ results: { query: 'tea' }, loading: false })

  await type('')
  await type('pot')
  expect(result.current).toMatchObject({ results: null, loading: true })
  await answer('pot')
  await act(switchCompany)
  expect(result.current.results).toBeNull()
})

test.each([
  ['waits for the answer', '周然', false, ['周然']],
  ['is forgotten with its text', '周', false, []],
  ['finds nothing after a failure', '周然', true, []],
])('an Enter before the answer %s', async (_, text, fails, chosen) => {
  const field = document.body.appendChild(document.createElement('input'))
  field.focus()
  const opened: unknown[] = []
  const { result, rerender } = renderHook(
    (typed: string) => {
      const search = useSearch(typed)
      return useQuickEnter(search, () => opened.push((search.results as unknown as { query: string }).query))
    },
    { initialProps: '顾长青' },
  )
  const wait = () => act(() => vi.advanceTimersByTimeAsync(SEARCH_DELAY_MS))
  await wait()
  await act(() => server.answer('GET /search?q=%E9%A1%BE%E9%95%BF%E9%9D%92', { query: '顾长青' }))
  rerender('周然')
  act(() => result.current({ currentTarget: field }))
  rerender(text)
  await wait()
  expect(opened).toEqual([])
  await act(() => server.answer(`GET /search?q=${encodeURIComponent(text)}`, { query: text }, fails ? 500 : 200))
  expect(opened).toEqual(chosen)
  if (!fails) return
  act(() => result.current({ currentTarget: field }))
  expect(opened, 'a further Enter takes what stands there').toEqual(['顾长青'])
})
