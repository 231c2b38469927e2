import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { PageSuspense } from './page-suspense'

afterEach(cleanup)

function openPageThatThrows(error: unknown) {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  function Page(): never {
    throw error
  }
  render(
    <PageSuspense>
      <Page />
    </PageSuspense>,
  )
}

test.each([
  Object.assign(new Error('gone'), { name: 'ChunkLoadError' }),
  new TypeError('Importing a module script failed.'),
])('missing code offers a retry: %s', (error) => {
  openPageThatThrows(error)
  expect(screen.getByRole('button')).toBeDefined()
})

test('any other fault rises to the next boundary', () => {
  expect(() => openPageThatThrows(new TypeError('x is undefined'))).toThrow('x is undefined')
})
