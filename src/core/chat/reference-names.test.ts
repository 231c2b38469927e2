import { expect, test } from 'vitest'
import { useDocuments } from '../stores/documents'
import { withReferenceNames } from './reference-names'

test('only a known id becomes a title, and none within an address', () => {
  useDocuments.setState({ list: [{ id: 'doc_a1', title: 'Price list' }] as never })
  expect(withReferenceNames('`doc_a1`, doc_a2.txt, a card-based page, https://x.y/doc_a1')).toBe(
    '`Price list`, doc_a2.txt, a card-based page, https://x.y/doc_a1',
  )
})
