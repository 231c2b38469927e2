import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'

// A lazy sheet stays for the life of the page, so two that define one class change each other's screens, and only
// for a person who has opened both.
test('no lazy style sheet defines a class that another sheet defines', () => {
  const files = readdirSync('src', { recursive: true, encoding: 'utf8' })
  const homes = new Map<string, Set<string>>()
  for (const file of files.filter((name) => name.endsWith('.css') && !name.endsWith('forced-colors.css'))) {
    const home = /^ui.styles/.test(file) ? 'the first load' : file
    const sheet = readFileSync(`src/${file}`, 'utf8')
      .replaceAll(/\/\*.*?\*\//gs, '')
      .replaceAll(/\((?:[^()]|\([^()]*\))*\)/g, '()')
    for (const [, name = ''] of sheet.matchAll(/(?<=[{},]\s*)(\.[\w-]+)(?=\s*[,{])/g))
      homes.set(name, (homes.get(name) ?? new Set()).add(home))
  }
  expect(homes.size).toBeGreaterThan(100)
  expect([...homes].filter(([, sheets]) => sheets.size > 1)).toEqual([])
})
