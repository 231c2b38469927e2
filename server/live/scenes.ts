import type { ServerMessage } from '@/core/api/live/call-wire'
import type { CallQuote, LiveScene } from '@/core/api/live/live-calls'
import type { UnknownRecord } from '@/core/rules/values'
import type { App } from '../app'
import type { EmployeeRecord } from '../employees/records'
import { Hook } from '../hooks'
import type { Body } from '../http/body'
import type { Call } from '../http/route'
import type { ConversationRecord } from '../messaging/records'
import type { Exchange } from './phrases'
import type { CallTurnRecord, LiveCallRecord } from './records'

/** A kind of call besides the free one. All but `offer` and `quote` run in a write, and may `tell` the call's client. */
export interface SceneKind {
  id: string
  /** Nothing where this employee doesn't offer it. */
  offer(call: Call, employee: EmployeeRecord, conversation: ConversationRecord): LiveScene | null
  /** Nothing where it is billed like any call. */
  quote?(app: App, companyId: string): CallQuote | null
  /** The record has just been stored, and has no card yet. To refuse the call, throw. */
  begin?(call: Call, record: LiveCallRecord, options: Body): void
  /** Follows every "hello". */
  messages?(app: App, record: LiveCallRecord): ServerMessage[]
  greeting?(app: App, record: LiveCallRecord): string
  /** What the person's next spoken turn is taken for, and its answer. */
  exchange?(app: App, record: LiveCallRecord): Exchange
  heard?(app: App, record: LiveCallRecord, turn: CallTurnRecord): void
  /** A "scene" message from the client. */
  edit?(app: App, record: LiveCallRecord, message: UnknownRecord): void
  /** The free time that the company has left for it. */
  freeMs?(app: App, companyId: string): number
  /** The call is over and billed; its card and the client hear of it next. */
  end?(app: App, record: LiveCallRecord): void
}

export const sceneKinds = new Hook<SceneKind>()

export const sceneKindOf = (app: App, id: string | null | undefined) =>
  sceneKinds.of(app).find((kind) => kind.id === id)
