import { expect, test } from 'vitest'
import type { UnknownRecord } from '@/core/rules/values'
import { afterFrame, type LiveLogin, type LoginSession } from './session-state'

const fields = [
  { id: 'account', kind: 'text' },
  { id: 'secret', kind: 'password' },
]
const after = (session: LoginSession, ...frames: UnknownRecord[]) =>
  frames.reduce<LoginSession>((held, frame) => afterFrame(held, frame, 0), session) as LiveLogin
const live = after({ phase: 'connecting' }, { t: 'form', step: 2, fields, qr: 'first' })

test('only the account outlasts a form, and nothing the session', () => {
  const typed = { ...live, values: { account: 'lin', secret: 'hush' } }
  const sameIdInTheOpen = fields.map(({ id }) => ({ id, kind: 'text' }))
  expect(after(typed, { t: 'form', fields }).values).toEqual({ account: 'lin' })
  expect(after(typed, { t: 'form', fields: sameIdInTheOpen }).values).toEqual({ account: 'lin' })
  expect(after(typed, { t: 'ended', outcome: 'odd' })).toEqual({
    phase: 'ended',
    outcome: 'odd',
    text: 'webLogin.endedInterrupted',
  })
})

test('a late picture or note belongs to its own step', () => {
  expect(after(live, { t: 'qr', step: 1 }, { t: 'code_sent', step: 1 }).form).toEqual(live.form)
  expect(after(live, { t: 'qr', step: 2 }).form).toMatchObject({ qr: null, qrGone: true })
  expect(after(live, { t: 'code_sent', step: 2, error: 'No' })).toMatchObject({
    resendAt: null,
    form: { codeNote: { error: 'No' } },
  })
})
