import { describe, expect, test, vi } from 'vitest'
import { type EntryState, HistoryGuard } from './history-guard'
import { consoleBasePrefix, formatConsoleRoute, parseConsoleRoute } from './route'

test.each<[address: string, formed?: string]>([
  ['/admin'],
  ['/'],
  ['/admin/companies/acme%20co/employees/e1?q=x'],
  ['/companies/c1/log?kind=flag_change&objectId=a+b&before=9'],
  ['/users?q=lin&filter=suspended&page=2&tier=pro'],
  ['/blueprints/bp-1?version=3&tab=compare&from=2'],
  ['/components/wechat/computers?filter=attention'],
  ['/audit?actor=ops&companyId=c1'],
  ['/decompositions/d:1'],
  ['/companies/c1/bogus#x', '/companies/c1'],
  ['/companies/c1/log/x', '/companies/c1/log'],
  ['/companies/%E0%A4', '/companies/%25E0%25A4'],
  ['/companies?page=01', '/companies'],
  ['/companies?page=9007199254740993', '/companies'],
  ['/users?tier=gold', '/users'],
  ['/blueprints?version=2', '/blueprints'],
  ['/blueprints/bp-1?tab=quality&from=2&batch=b', '/blueprints/bp-1?tab=quality'],
  ['/components/Not_one', '/components'],
  ['/adminx/users', '/'],
])('%s is read and formed again', (address, formed = address) => {
  expect(formatConsoleRoute(parseConsoleRoute(address), consoleBasePrefix(address))).toBe(formed)
})

describe.each([true, false])('the history guard, where the browser tells the index: %s', (tellsIndex) => {
  /** At "/c", after "/a" and "/b", with a blocker that waits for `answer`. */
  function browser() {
    const entries: { address: string; state: EntryState }[] = [{ address: '/a', state: {} }]
    const moves: number[] = []
    const shown: string[] = []
    const layer = { isUnsaved: false }
    let at = 0
    const address = () => entries[at]?.address ?? ''
    const guard = new HistoryGuard(
      {
        address,
        state: () => entries[at]?.state ?? {},
        index: () => (tellsIndex ? at : undefined),
        push: (state, address) => entries.splice(++at, Infinity, { address, state }),
        replace: (state, to = address()) => entries.splice(at, 1, { address: to, state }),
        go: (delta) => moves.push(delta),
      },
      () => shown.push(address()),
      () => layer.isUnsaved,
    )
    for (const page of ['/b', '/c']) guard.visit(page)
    const questions: ((mayLeave: boolean) => void)[] = []
    guard.block(() => new Promise((resolve) => questions.push(resolve)))

    async function go(...pressed: number[]) {
      await new Promise((resolve) => setImmediate(resolve))
      moves.push(...pressed)
      for (let delta = moves.shift(); delta; delta = moves.shift()) {
        at += delta
        guard.onPop()
      }
    }
    function answer(mayLeave: boolean) {
      questions.at(-1)?.(mayLeave)
      return go()
    }
    return { guard, go, answer, address, shown, questions, entries, layer }
  }

  test('rules 1 to 3: a jump of two repeats as two, and a no keeps the way forward', async () => {
    const { go, answer, address, shown } = browser()
    await go(-2)
    expect(address()).toBe('/c')
    await answer(true)
    await go(1)
    await answer(false)
    expect(address()).toBe('/a')
    await go(2)
    await answer(true)
    expect(shown).toEqual(['/b', '/c', '/a', '/c'])
  })

  test('rule 1: an entry that was never numbered is asked about too', async () => {
    const { go, answer, address, shown, entries } = browser()
    entries[1] = { address: '/foreign', state: {} }
    await go(-1)
    expect(address()).toBe('/c')
    await answer(true)
    expect(shown.at(-1)).toBe('/foreign')
  })

  test('rules 4 and 5: attempts during a question are dropped, and a failed question is a no', async () => {
    const { guard, go, answer, address, questions } = browser()
    guard.visit('/d')
    guard.visit('/e')
    await answer(true)
    expect([address(), questions.length]).toEqual(['/d', 1])
    const signOut = vi.fn()
    guard.block(() => Promise.reject(new Error('broken')))
    guard.leave(signOut)
    await go()
    expect(signOut).not.toHaveBeenCalled()
  })

  test('rule 6: Back stays while a layer holds unsaved text, and a link out of it leads on', async () => {
    const { guard, go, address, shown, layer } = browser()
    guard.block(async () => true)()
    layer.isUnsaved = true
    await go(-1)
    await go(-2)
    expect([address(), shown.at(-1)]).toEqual(['/c', '/c'])
    guard.visit('/d')
    layer.isUnsaved = false
    await go(-2)
    expect([address(), shown.at(-1)]).toEqual(['/b', '/b'])
  })
})
