// A live login as the dialog sees it, and what each frame of the server makes of it.
import type { WebLoginField, WebLoginSwitch } from '@/core/api/inbox/web-logins'
import {
  collapseCjkSpaces,
  WEB_LOGIN_CODE_RESEND_S,
  WEB_LOGIN_ENDED_KEYS,
  type WEB_LOGIN_ERROR_KEYS,
} from '@/core/rules/inbox/web-logins'
import {
  fieldsOf,
  listOf,
  lookUp,
  nonEmptyText,
  numberOrNull,
  oneOf,
  stringOrEmpty,
  type UnknownRecord,
} from '@/core/rules/values'

interface WebLoginForm {
  step: number
  title: string
  fields: WebLoginField[]
  error: string
  /** The person has submitted before, so an `error` is about what they typed. */
  answered: boolean
  switches: WebLoginSwitch[]
  qr: string | null
  qrGone: boolean
  /** The label of the button that sends a code; empty for none. */
  sendCode: string
  /** Without an `error`, the code is on its way. */
  codeNote: { error: string | null } | null
}

export interface LiveLogin {
  phase: 'live'
  form: WebLoginForm
  /** What is typed. No other phase has it, so it ends with the form. */
  values: Record<string, string>
  submitting: boolean
  filled: boolean
  sendingCode: boolean
  resendAt: number | null
  qrChosen: boolean
}

type ValueOf<Table> = Table[keyof Table]
type EndKey = ValueOf<typeof WEB_LOGIN_ENDED_KEYS> | ValueOf<typeof WEB_LOGIN_ERROR_KEYS> | 'webLogin.errGeneric'

export type LoginSession =
  | { phase: 'connecting' }
  | LiveLogin
  | { phase: 'ended'; text: EndKey; outcome: string }
  | { phase: 'failed'; text: EndKey }

const FIELD_KINDS = ['text', 'email', 'password', 'code', 'captcha'] as const

const labelOf = (text: unknown) => collapseCjkSpaces(stringOrEmpty(text))

/** A captcha without its picture can be solved only on the page. */
export const shownFields = ({ fields }: WebLoginForm) => fields.filter(({ kind, image }) => kind !== 'captcha' || image)

export function needsPage(form: WebLoginForm): boolean {
  const shown = shownFields(form).length
  return !form.qr && (shown === 0 || shown < form.fields.length)
}

/** What names the account, as opposed to what proves it. */
export const accountValues = (fields: WebLoginField[], values: LiveLogin['values']): LiveLogin['values'] =>
  Object.fromEntries(
    fields.flatMap(({ id, kind }) => ((kind === 'text' || kind === 'email') && values[id] ? [[id, values[id]]] : [])),
  )

function withForm(before: LiveLogin | null, frame: UnknownRecord): LiveLogin {
  const named = ({ id, label }: UnknownRecord) => ({ id: stringOrEmpty(id), label: labelOf(label) })
  const fields = listOf(frame.fields)
    .map(fieldsOf)
    .map((field) => ({
      ...named(field),
      kind: oneOf(FIELD_KINDS, field.kind, 'text'),
      image: nonEmptyText(field.image) ?? undefined,
    }))
  const filled = before?.filled ?? false
  return {
    phase: 'live',
    form: {
      step: numberOrNull(frame.step) ?? 0,
      title: labelOf(frame.title),
      fields,
      error: stringOrEmpty(frame.error),
      answered: filled,
      switches: listOf(frame.switches).map(fieldsOf).map(named),
      qr: nonEmptyText(frame.qr),
      qrGone: false,
      sendCode: labelOf(frame.sendCode),
      codeNote: null,
    },
    // By the old kinds too: a password must not reappear in an open field that took its id.
    values: before ? accountValues(fields, accountValues(before.form.fields, before.values)) : {},
    submitting: false,
    filled,
    sendingCode: false,
    resendAt: before?.resendAt ?? null,
    qrChosen: false,
  }
}

export const isOver = ({ phase }: LoginSession) => phase === 'ended' || phase === 'failed'

export function afterFrame(session: LoginSession, frame: UnknownRecord, now: number): LoginSession {
  if (isOver(session)) return session
  const live = session.phase === 'live' ? session : null
  if (frame.t === 'form') return withForm(live, frame)
  if (frame.t === 'ended') {
    const outcome = stringOrEmpty(frame.outcome)
    return { phase: 'ended', outcome, text: lookUp(WEB_LOGIN_ENDED_KEYS, outcome) ?? 'webLogin.endedInterrupted' }
  }
  if (!live) return session
  const { form } = live
  const isCurrent = frame.step === form.step
  if (frame.t === 'qr' && isCurrent) {
    const qr = nonEmptyText(frame.image)
    return { ...live, form: { ...form, qr, qrGone: form.qrGone || (!qr && form.qr !== null) } }
  }
  if (frame.t !== 'code_sent') return session
  const error = nonEmptyText(frame.error)
  return {
    ...live,
    sendingCode: false,
    resendAt: error ? live.resendAt : now + WEB_LOGIN_CODE_RESEND_S * 1000,
    form: isCurrent ? { ...form, codeNote: { error } } : form,
  }
}

export function afterClose(session: LoginSession): LoginSession {
  if (isOver(session)) return session
  return { phase: 'failed', text: session.phase === 'live' ? 'webLogin.endedInterrupted' : 'webLogin.errNotReady' }
}
