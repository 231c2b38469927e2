import type { WebSocket } from 'ws'
import {
  AUDIO_FRAME_TAG,
  CAMERA_FRAME_TAG,
  CLOSE_ENDED,
  CLOSE_FORBIDDEN,
  CLOSE_PROTOCOL,
  CLOSE_REPLACED,
  LIVE_SOCKET_PATH,
  SCREEN_FRAME_TAG,
  validateTypedText,
} from '@/core/rules/live/call-wire'
import { isCallOngoing } from '@/core/rules/live/live-call'
import { numberOrNull, parseJsonRecord, stringOrEmpty, type UnknownRecord } from '@/core/rules/values'
import type { App } from '../app'
import { newId } from '../ids'
import type { SocketRoute } from '../realtime/socket-route'
import { now } from '../time'
import { settleHandoff } from './call-handoffs'
import { endCall } from './calls'
import { linesOf, tell } from './lines'
import type { LiveCallRecord } from './records'
import { sceneKindOf } from './scenes'
import { Talk } from './talk'
import { handoffsOf, refreshCard, toCall, toHandoff } from './views'

function answerHandoff(app: App, call: LiveCallRecord, { id, action }: UnknownRecord): void {
  const handoff = handoffsOf(app, call).find((each) => each.id === id)
  if (handoff?.state === 'proposed') settleHandoff(app, handoff, action === 'confirm')
  else tell(app, call, { type: 'error', code: handoff ? 'handoff_stale' : 'handoff_unknown', message: '' })
}

function takeMessage(app: App, call: LiveCallRecord, talk: Talk, message: UnknownRecord) {
  switch (message.type) {
    case 'ping':
      return tell(app, call, { type: 'pong', t: numberOrNull(message.t) ?? 0 })
    case 'text': {
      const text = validateTypedText(stringOrEmpty(message.text))
      return text ? talk.read(text) : undefined
    }
    case 'screen':
    case 'camera':
      // A stop has no answer: a late "off" would end a capture that has been started again.
      return message.action === 'start' ? tell(app, call, { type: message.type, state: 'on' }) : undefined
    case 'playback':
      return message.event === 'chunk' ? undefined : talk.played(message.utteranceRef, message.event === 'done')
    case 'handoff':
      return answerHandoff(app, call, message)
    case 'ending':
      return talk.keepCall()
    case 'still_here':
      return talk.stillHere()
    case 'scene':
      return sceneKindOf(app, call.scene)?.edit?.(app, call, message)
    case 'end':
      return endCall(app, call, 'hangup')
  }
}

/** Whether the frame was one of ours. Pictures are taken and not kept. */
function takeFrame(app: App, call: LiveCallRecord, talk: Talk, data: Buffer, isBinary: boolean): boolean {
  if (!isBinary) {
    const message = parseJsonRecord(data.toString())
    if (message) app.store.write(() => takeMessage(app, call, talk, message))
    return message !== null
  }
  if (data[0] !== AUDIO_FRAME_TAG) return data[0] === CAMERA_FRAME_TAG || data[0] === SCREEN_FRAME_TAG
  if (data.length % 2 === 0) return false
  if (call.state === 'active') talk.hear(new Int16Array(new Uint8Array(data.subarray(1)).buffer))
  return true
}

function attach(app: App, record: LiveCallRecord, socket: WebSocket, connection: string): void {
  const before = linesOf(app).get(record.id)
  const talk = before?.talk ?? new Talk(app, record)
  const line = { socket: socket as WebSocket | null, heardAt: Date.now(), talk }
  const isCurrent = () => linesOf(app).get(record.id) === line
  linesOf(app).set(record.id, line)
  talk.hush()
  if (connection === record.connection) before?.socket?.terminate()
  else before?.socket?.close(CLOSE_REPLACED)

  socket.on('message', (data: Buffer, isBinary) => {
    const call = app.db.liveCalls.get(record.id)
    if (!call || !isCurrent()) return
    line.heardAt = Date.now()
    if (!takeFrame(app, call, talk, data, isBinary)) socket.close(CLOSE_PROTOCOL)
  })
  socket.on('close', () => {
    line.socket = null
    if (isCurrent()) talk.hush()
  })

  app.store.write(() => {
    // The time that an example has rested is not part of the call.
    const call = app.db.liveCalls.update(record, {
      connection,
      ...(record.held && { held: false, connectedAt: now() }),
    })
    const resumed = call.state === 'active'
    tell(app, call, { type: 'hello', call: toCall(app, call), resumed, connection })
    for (const message of [...talk.standing, ...(sceneKindOf(app, call.scene)?.messages?.(app, call) ?? [])])
      tell(app, call, message)
    for (const handoff of handoffsOf(app, call)) tell(app, call, { type: 'handoff', ...toHandoff(handoff) })
    if (resumed) refreshCard(app, call)
    else talk.pickUp()
  })
}

/** A ticket with a `connection` brings the same client back; one without takes the call over. */
export const callSocket: SocketRoute<{ callId: string; connection: string | null }> = {
  path: LIVE_SOCKET_PATH,
  refusalCode: CLOSE_FORBIDDEN,
  maxPayload: 2 ** 20,
  open(app, socket, { subject: { callId, connection } }, query) {
    const call = app.db.liveCalls.get(callId)
    if (!call || query.get('call') !== callId) socket.close(CLOSE_FORBIDDEN)
    else if (!isCallOngoing(call)) socket.close(CLOSE_ENDED)
    else if (connection && connection !== call.connection) socket.close(CLOSE_REPLACED)
    else attach(app, call, socket, connection ?? newId('conn-'))
  },
}
