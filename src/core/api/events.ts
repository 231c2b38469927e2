/** What each realtime event carries beside its `type` and `companyId`. */
export interface EventFields {
  hello: unknown
  'workspace.membership': { recipientUserIds: string[]; kind: string; userId: string }
}

export type EventType = keyof EventFields

export type RealtimeEvent<Type extends EventType = EventType> = {
  [Each in Type]: { type: Each; companyId?: string } & EventFields[Each]
}[Type]

/** What the client says on the socket. */
export type ClientFrame = { type: 'presence'; foreground: boolean }
