import type { Locator, Page } from 'playwright-core'
import { expect } from 'vitest'
import { companies, conversations, people } from '../server/testing'
import { createWorkItem } from '../server/work/work-items'
import { accessibilityFaults } from './browser'
import { journey } from './journey'

const button = (within: Locator | Page, name: string) => within.getByRole('button', { name, exact: true })

journey(
  'a deliverable is followed back to its message, and a refused label stays as it was',
  async ({ open, server }) => {
    const { id } = server.say(conversations.withWriter, people.owner.id, 'Please list the selling points')
    const draft = { companyId: companies.songjian, title: 'Selling points', createdBy: people.owner.id, ownerId: 'yan' }
    const item = server.write(() => createWorkItem(server.app, { ...draft, source: { type: 'message', id } }))
    await expect.poll(() => server.app.db.workItems.get(item.id)?.status).toBe('reviewing')

    const page = await open({ as: people.owner })
    await page
      .getByRole('navigation')
      .getByRole('button', { name: /assets/i })
      .click()
    const first = page.getByRole('article').first()
    const kind = first.getByRole('combobox', { name: 'Asset kind' })
    const [title, stored] = [await first.getByRole('heading').innerText(), await kind.innerText()]
    async function relabel() {
      await kind.click()
      await page.getByRole('option', { name: stored === 'Decision' ? 'SOP' : 'Decision' }).click()
    }
    server.intercept('PUT /kovra/assets/knowledge/:id/kind', {
      status: 403,
      body: { error: 'No', code: 'asset_label_forbidden' },
      times: 1,
    })
    await relabel()
    await page.getByRole('alert').getByText('You may not change its asset kind').waitFor()
    expect(await kind.innerText()).toBe(stored)
    expect(await accessibilityFaults(page, { within: '.kv-assets' })).toEqual([])
    await relabel()
    await expect.poll(() => kind.innerText()).not.toBe(stored)
    await button(first, 'Lineage').click()
    await page
      .getByRole('dialog', { name: `Knowledge lineage · ${title}` })
      .getByText('asset kind set to')
      .waitFor()
    await page.keyboard.press('Escape')

    await page.getByRole('tab', { name: 'Deliverables' }).click()
    await button(page.getByRole('article').filter({ hasText: 'Work: Selling points' }), 'Work lineage').click()
    const lineage = page.getByRole('dialog', { name: 'Work lineage · Selling points' })
    await lineage.getByText('Please list the selling points').waitFor()
    expect(await accessibilityFaults(page, { within: '.kv-layer' })).toEqual([])
    await button(lineage, 'Open work item').click()
    await page.getByRole('heading', { name: 'Selling points', exact: true }).waitFor()
  },
)
