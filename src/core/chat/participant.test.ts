import { expect, test } from 'vitest'
import { type Participant, parseRecipient } from './participant'

const person = (id: string, name: string, departedAt?: string) => ({ id, name, departedAt }) as Participant
const byId = Object.fromEntries(
  [
    person('zhou', '周然'),
    person('li1', '李雷'),
    person('li2', '李雷'),
    person('ann', 'Ann'),
    person('bo', 'Bo', '2026'),
  ].map((each) => [each.id, each]),
)

test.each([
  ['an id, with or without its "@"', '@zhou', 'zhou'],
  ['the name of one colleague', ' ann ', 'ann'],
  ['a name that two people have', '李雷', undefined],
  ['the name of somebody who has left', 'Bo', undefined],
  ['an address', 'ann@x.example', undefined],
])('a typed recipient: %s', (_, typed, id) => expect(parseRecipient(typed, byId).participant?.id).toBe(id))
