import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { extendedApi } from '@/core/api/extended'
import type { WorkMethodCandidate } from '@/core/api/knowledge/work-methods'
import { useLocale } from '@/core/i18n'
import { ApiError } from '@/core/transport/api-error'
import { KnowledgeReviewCard } from './review-card'
import { WorkMethodCard } from './work-method-card'

vi.mock('@/ui/layers/prompts', () => ({ askConfirmation: async () => true }))
beforeAll(() => useLocale.getState().setLocale('en'))
afterEach(() => void vi.restoreAllMocks())

const proposal: WorkMethodCandidate = {
  id: 'method',
  title: 'Tone',
  status: 'pending',
  effectPath: 'confirmed',
  changeKind: 'rule_replace',
  ruleNo: 2,
  ruleText: 'Taste first',
  previousRuleText: 'Origin first',
  body: '---\nname: tone\n---\nAll the rules',
  baseVersion: 2,
  version: 3,
  diff: [],
  agent: { id: 'yan', name: 'Yan' },
  skillName: 'tone',
  can: { confirm: true, dismiss: true, consent: false, withdraw: true },
}

const serve = (patch: Partial<WorkMethodCandidate>) =>
  vi.spyOn(extendedApi, 'workMethodCandidate').mockResolvedValue({ candidate: { ...proposal, ...patch } })
const press = async (name: string) => fireEvent.click(await screen.findByRole('button', { name }))

test('a work method that somebody else confirmed first shows its new form together with the refusal', async () => {
  serve({})
  vi.spyOn(extendedApi, 'confirmWorkMethod').mockRejectedValue(new ApiError('No', 409, 'candidate_active'))
  render(<WorkMethodCard versionId="method" />)
  await press('Show the full text')
  screen.getByText('All the rules')
  serve({ status: 'active' })
  await press('Confirm')
  await screen.findByText(/Fixed as version 3/)
  expect(screen.getByRole('alert').textContent).toBe('Someone already confirmed this proposal')
})

test.for([
  [2, 'rollbackWorkMethod', ['yan', 'tone', 2]],
  [null, 'disableWorkMethod', ['yan', 'tone']],
] as const)('withdrawing a receipt over base version %s calls %s', async ([baseVersion, operation, expected]) => {
  serve({ status: 'active', effectPath: 'direct', baseVersion })
  const stop = vi.spyOn(extendedApi, operation).mockResolvedValue({} as never)
  render(<WorkMethodCard versionId="method" />)
  await press('Withdraw')
  await waitFor(() => expect(stop).toHaveBeenCalledWith(...expected))
})

test('a review that is not this person’s to see leaves the notice’s own text', async () => {
  const load = vi.spyOn(extendedApi, 'reviewCard').mockRejectedValue(new ApiError('No', 403))
  render(<KnowledgeReviewCard itemId="kn" fallbackText="A rule waits" />)
  await waitFor(() => expect(load.mock.settledResults).toHaveLength(1))
  screen.getByText('A rule waits')
})
