import type { Locator, Page } from 'playwright-core'
import { describe, expect, test } from 'vitest'
import { accessibilityFaults, DESKTOP, PHONE } from './browser'
import { fingerOn } from './finger'
import { serveGallery } from './gallery'

const openGallery = serveGallery()

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true })
const item = (page: Page, name: string) => page.getByRole('menuitem', { name })
const expectFocusOn = (element: Locator) =>
  expect.poll(() => element.and(element.page().locator(':focus')).count()).toBe(1)
const expectStatus = (page: Page, text: string) =>
  expect.poll(() => page.getByRole('status').allInnerTexts()).toContain(text)

async function press(page: Page, ...keys: string[]) {
  for (const key of keys) await page.keyboard.press(key)
}

/** Where an element stands once its entrance is over. */
function boxOf(element: Locator) {
  return element.evaluate(async (node) => {
    await Promise.allSettled(node.getAnimations().map((each) => each.finished))
    return node.getBoundingClientRect().toJSON() as Record<'top' | 'right' | 'bottom' | 'left' | 'width', number>
  })
}

describe('WCAG 2.2 AA finds nothing, in light or dark', () => {
  async function expectNoFaults(page: Page, within?: string) {
    expect(await accessibilityFaults(page, { within })).toEqual([])
    await page.evaluate(() => document.documentElement.classList.add('dark'))
    expect(await accessibilityFaults(page, { within, contrastOnly: true })).toEqual([])
  }

  test('on the whole gallery', async () => {
    const page = await openGallery('')
    // Whether the keyboard needs to reach a diagram is known a frame after it was drawn.
    await page.locator('.kv-diagram [aria-busy="false"]').first().waitFor()
    await page.locator('.kv-diagram:not(:has([aria-busy="false"]))').first().waitFor({ state: 'detached' })
    await expectNoFaults(page)
  })

  test.each<[string, 'button' | 'combobox', string | RegExp, 'listbox' | 'dialog' | 'alertdialog' | 'menu']>([
    ['pickers', 'combobox', 'Team', 'listbox'],
    ['pickers', 'combobox', 'Find a team', 'listbox'],
    ['pickers', 'button', /^Start/, 'dialog'],
    ['menus', 'button', 'More', 'menu'],
    ['dialogs', 'button', 'Create work', 'dialog'],
    ['dialogs', 'button', 'Lines', 'dialog'],
    ['console', 'button', '更多操作', 'menu'],
    ['console', 'button', '暂停', 'alertdialog'],
    ['touch', 'button', 'Show actions', 'menu'],
    ['viewers', 'button', 'View picture', 'dialog'],
  ])('in %s, with the %s %s open', async (section, role, name, opens) => {
    const page = await openGallery(`framed&only=${section}`)
    await page.getByRole(role, { name, exact: true }).click()
    await page.getByRole(opens).waitFor()
    await expectNoFaults(page, '.kv-layer')
  })
})

describe('layers', () => {
  test('three layers take three Escapes, and each gives the focus back', async () => {
    const page = await openGallery('only=dialogs')
    const openers = [button(page, 'Create work'), button(page, 'Add a step').first(), button(page, /^Due/).last()]
    for (const opener of openers) await opener.click()
    await expect.poll(() => page.getByRole('dialog').count()).toBe(3)

    for (const [remaining, opener] of [...openers.entries()].reverse()) {
      await press(page, 'Escape')
      await expect.poll(() => page.getByRole('dialog').count()).toBe(remaining)
      await expectFocusOn(opener)
    }
  })

  test('a dialog shuts the page out, but neither its own pickers nor the status line', async () => {
    const page = await openGallery('only=dialogs')
    await button(page, 'Create work').click()
    for (let step = 0; step < 10; step++) {
      await press(page, 'Tab')
      expect(await page.locator('#root :focus').count()).toBe(0)
    }
    await button(page, 'Save').click()
    await button(page, 'Saved').click()
    await page.getByRole('combobox').click()
    await page.getByRole('option', { name: 'Sales' }).click()
    expect(await page.getByRole('combobox').innerText()).toBe('Sales')

    await page.getByRole('combobox').click()
    await page.mouse.click(5, 5)
    expect([await page.getByRole('listbox').count(), await page.getByRole('dialog').count()]).toEqual([0, 1])
    await page.getByRole('heading', { name: 'Create work' }).dragTo(page.locator('.kv-modal-overlay'), {
      targetPosition: { x: 5, y: 5 },
    })
    expect(await page.getByRole('dialog').count()).toBe(1)
    await page.mouse.click(5, 5)
    await expectFocusOn(button(page, 'Create work'))
  })

  test('a picker opens below its field, and upwards at the lower edge', async () => {
    const page = await openGallery('framed&only=pickers', { viewport: { width: 420, height: 1200 } })
    const field = button(page, /^Start/)
    await field.click()
    const { top, bottom } = await boxOf(field)
    await expect.poll(async () => (await boxOf(page.getByRole('dialog'))).top).toBeCloseTo(bottom + 4, 0)

    await page.setViewportSize({ width: 420, height: Math.ceil(bottom) + 60 })
    await expect.poll(async () => (await boxOf(page.getByRole('dialog'))).bottom).toBeCloseTo(top - 4, 0)
  })

  test('a context menu stays in the window, and its submenu changes sides', async () => {
    const page = await openGallery('framed&only=menus', { viewport: { width: 1000, height: 600 } })
    const area = button(page, 'Right-click here')
    await area.click({ button: 'right', position: { x: (await boxOf(area)).width - 20, y: 20 } })
    await item(page, 'Mute').hover()
    const [menu, submenu] = [await boxOf(page.getByRole('menu').first()), await boxOf(page.getByRole('menu').nth(1))]
    expect(menu.right).toBeCloseTo(992, 0)
    expect(submenu.right).toBeLessThan(menu.left + 8)
    await item(page, 'Until tomorrow').click()
    await expectStatus(page, 'Until tomorrow')
    expect(await page.getByRole('menu').count()).toBe(0)
  })
})

describe('by keyboard alone', () => {
  test('a select skips what is disabled and wraps round', async () => {
    const page = await openGallery('only=pickers')
    const select = page.getByRole('combobox', { name: 'Team', exact: true })
    await select.focus()
    await press(page, 'ArrowDown', 'ArrowDown', 'Enter')
    expect(await select.innerText()).toBe('Sales')
    await press(page, 'End', 'ArrowDown', 'Space')
    expect([await select.innerText(), await select.getAttribute('aria-expanded')]).toEqual(['Design', 'false'])
  })

  test('a combobox filters, takes free text, and forgets the query on Escape', async () => {
    const page = await openGallery('only=pickers')
    const field = page.getByRole('combobox', { name: 'Any team' })
    const steps = [
      ['su', ['Enter'], 'Support'],
      ['sa', ['Escape'], 'Support'],
      ['sa', ['ArrowDown', 'ArrowDown', 'Enter'], 'sa'],
    ] as const
    for (const [typed, keys, shown] of steps) {
      await field.blur()
      await field.pressSequentially(typed)
      await press(page, ...keys)
      expect(await field.inputValue()).toBe(shown)
    }
  })

  test('a date picker crosses months and sets the time', async () => {
    const page = await openGallery('only=pickers')
    const field = button(page, /^Start/)
    await field.press('Enter')
    await expectFocusOn(button(page, 'Tuesday, March 5, 2024'))
    await press(page, 'ArrowUp', 'ArrowRight', 'PageDown', 'Enter', 'Tab', 'ArrowDown', 'Tab', 'ArrowDown', 'Tab')
    await expectFocusOn(button(page, 'Previous month'))
    await press(page, 'Escape')
    await expectFocusOn(field)
    expect(await field.textContent()).toBe('Mar 28, 2024  15:10')
  })

  test('a menu enters and leaves a submenu, finds by letter, and gets the focus back from its prompt', async () => {
    const page = await openGallery('only=menus')
    await button(page, 'More').press('Enter')
    await expectFocusOn(item(page, 'Pin'))
    const walk = { ArrowDown: 'Mute', ArrowRight: 'For an hour', ArrowLeft: 'Mute', End: 'Leave group', r: 'Rename' }
    for (const [key, name] of Object.entries(walk)) {
      await press(page, key)
      await expectFocusOn(item(page, name))
    }
    await press(page, 'Enter')
    await expectFocusOn(page.getByRole('textbox', { name: 'Name' }))
    await press(page, 'Space', 'Enter')
    expect(await page.getByRole('alert').innerText()).toBe('This cannot be empty.')
    await press(page, 'Backspace', 'a', 'Shift+Enter', 'b', 'Enter')
    await expectStatus(page, 'ab')
    await expectFocusOn(button(page, 'More'))
  })

  test('segments follow the arrow keys', async () => {
    const page = await openGallery('only=buttons')
    await button(page, 'All').press('ArrowLeft')
    await expectFocusOn(page.getByRole('button', { name: 'Groups', exact: true, pressed: true }))
  })
})

test('a pane follows pointer and keys within its bounds, and is remembered', async () => {
  const page = await openGallery('only=fields')
  const handle = page.getByRole('separator')
  await handle.hover()
  await page.mouse.down()
  await page.mouse.move(1400, 100)
  await page.mouse.up()
  await handle.press('ArrowLeft')
  await page.reload()
  expect(await handle.getAttribute('aria-valuenow')).toBe('464')
})

test('the image viewer zooms round the pointer, copies and downloads', async () => {
  const page = await openGallery('only=viewers', { ...DESKTOP, permissions: ['clipboard-read', 'clipboard-write'] })
  await button(page, 'View picture').click()
  const picture = page.getByRole('img', { name: 'portrait.jpg' })
  await picture.hover({ position: { x: 1, y: 1 } })
  const before = await boxOf(picture)
  await page.mouse.wheel(0, -100)
  await page.getByText('112%').waitFor()
  expect((await boxOf(picture)).left).toBeCloseTo(before.left, 0)
  await press(page, ...'+'.repeat(12))
  await page.getByText('1200%').waitFor()

  await button(page, /^Copy/).click()
  await expectStatus(page, 'Copied')
  const [download] = await Promise.all([page.waitForEvent('download'), button(page, /^Download/).click()])
  expect(download.suggestedFilename()).toBe('portrait.jpg')
})

describe('by touch', () => {
  test('a long press opens the sheet, and lifting the finger neither taps nor closes it', async () => {
    const page = await openGallery('framed&only=touch', PHONE)
    const finger = await fingerOn(page)
    await finger.press(button(page, 'Tap or hold'))
    await item(page, 'Mute').tap()
    expect(await button(page, 'Tapped').count()).toBe(0)
    const exit = await page.evaluateHandle(() => {
      const playing: Animation[] = []
      const watch = () =>
        playing.push(...(document.querySelector('.kv-afterimage')?.getAnimations({ subtree: true }) ?? []))
      new MutationObserver(watch).observe(document.body, { childList: true })
      return playing
    })
    await item(page, 'For an hour').tap()
    await expectStatus(page, 'For an hour')
    await page.locator('.kv-action-sheet').waitFor({ state: 'detached' })
    expect(await exit.evaluate((playing) => playing.length)).toBe(2)
    await button(page, 'Tap or hold').tap()
    await expectStatus(page, 'Tapped')
  })

  test('a sheet follows the finger and is dismissed beyond a third of the window', async () => {
    const page = await openGallery('framed&only=touch', PHONE)
    const sheet = page.getByText('Swipe to the right')
    const { left } = await boxOf(sheet)
    const finger = await fingerOn(page)
    await finger.down(sheet)
    await finger.move(150, 10)
    await expect.poll(async () => (await boxOf(sheet)).left).toBe(left + 150)
    await finger.up()
    await expectStatus(page, 'Dismissed')
    await expect.poll(async () => (await boxOf(sheet)).left).toBe(left)
  })
})

describe('pictures', () => {
  test('a diagram stays legible, a wrong one stands as code, a hostile one stays a picture', async () => {
    const page = await openGallery('only=markdown')
    const diagram = page.getByRole('img', { name: /Throw --> Glaze/ })
    await diagram.waitFor({ timeout: 60_000 })
    expect((await boxOf(diagram)).width).toBeGreaterThan(400)
    const drawnWidth = Number(await diagram.getAttribute('width'))
    await diagram.evaluate((picture) => picture.parentElement?.style.setProperty('width', '200px'))
    expect((await boxOf(diagram)).width).toBeCloseTo(drawnWidth * 0.75, 0)
    await page.getByText('graph ?').waitFor()
    // A picture is all that reaches the page.
    const hostile = page.getByRole('img', { name: /onerror/ })
    await expect.poll(() => hostile.evaluate((picture: HTMLImageElement) => picture.naturalWidth)).toBeGreaterThan(0)
  })

  test.each([
    ['no-preference', 1],
    ['reduce', 0],
  ] as const)('with motion set to %s, an emoticon has %i animations', async (reducedMotion, count) => {
    const page = await openGallery('only=emoji', { ...DESKTOP, reducedMotion })
    const wink = page.getByRole('img', { name: 'Wink' })
    expect(await wink.evaluate((node) => node.getAnimations().length)).toBe(count)
  })
})

describe('the console kit', () => {
  test('a drawer keeps Tab, gives one Escape to each layer over it, and holds while it is busy', async () => {
    const page = await openGallery('only=console')
    const drawer = page.getByRole('dialog', { name: '编辑企业' })
    await button(page, '更多操作').click()
    await expectFocusOn(item(page, '编辑企业'))
    await press(page, 'Enter')
    await expectFocusOn(drawer.getByLabel('企业名称'))
    await press(page, 'Shift+Tab', 'Shift+Tab', 'Shift+Tab', 'Shift+Tab')
    await expectFocusOn(button(page, '保存'))
    await press(page, 'Tab')
    await expectFocusOn(button(page, '关闭'))

    await button(page, '其他').click()
    await press(page, 'Escape')
    await expectFocusOn(button(page, '其他'))
    await press(page, 'Enter')
    await page.getByRole('menuitem').click()
    await expectFocusOn(button(page, '继续'))
    await press(page, 'Tab')
    await expectFocusOn(button(page, '取消'))
    await press(page, 'Escape')
    await expectFocusOn(button(page, '其他'))

    await drawer.getByRole('checkbox').check()
    await press(page, 'Escape')
    await page.mouse.click(10, 10)
    expect(await button(page, '关闭').isDisabled()).toBe(true)
    await drawer.getByRole('checkbox').uncheck()
    await press(page, 'Escape')
    await expectFocusOn(button(page, '更多操作'))
  })

  test('neither opening a row’s menu nor clicking it away opens a row', async () => {
    const page = await openGallery('only=tables')
    const row = page.getByRole('row', { name: /Harbor Lane/ })
    await button(page, 'songjian').click()
    await page.getByRole('menu').waitFor()
    const { left, top } = await boxOf(row)
    await page.mouse.click(left + 20, top + 10)
    await expectFocusOn(button(page, 'songjian'))
    expect(await page.locator('.kv-layer').count()).toBe(0)

    await row.click()
    await page.getByRole('dialog', { name: 'Harbor Lane' }).waitFor()
    await press(page, 'Escape')
    await expectFocusOn(row)
  })
})
