import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'
import { highlightMatches } from './highlight-matches'

test.each([
  ['keeps the case of the text', 'Tea and TEA', 'tea', '[Tea] and [TEA]'],
  ['takes pattern characters literally', 'a.c abc (x-y', '.c abc (x-', 'a[.c abc (x-]y'],
  ['never overlaps', 'aaa', 'aa', '[aa]a'],
  ['stays in place after a letter that grows in lower case', 'İzmir tea', 'tea', 'İzmir [tea]'],
  ['leaves the text alone without a query', 'tea', '', 'tea'],
])('%s', (_, text, query, marked) => {
  const html = renderToStaticMarkup(highlightMatches(text, query))
  expect(html.replaceAll('<mark>', '[').replaceAll('</mark>', ']')).toBe(marked)
})
