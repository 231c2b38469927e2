import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { Tabs } from './tabs'

test('with no tab active the keyboard still gets in, and the arrow keys go round', () => {
  const onChange = vi.fn()
  render(<Tabs tabs={['a', 'b', 'c'].map((key) => ({ key, label: key }))} active="gone" onChange={onChange} />)
  expect(screen.getAllByRole('tab', { selected: false }).map((tab) => tab.tabIndex)).toEqual([0, -1, -1])
  screen.getByRole('tab', { name: 'a' }).focus()
  for (const key of ['ArrowLeft', 'ArrowRight', 'End']) fireEvent.keyDown(document.activeElement ?? document, { key })
  expect(onChange.mock.calls.flat()).toEqual(['c', 'a', 'c'])
})
