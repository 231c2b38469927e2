import type { PhoneCallRecord, PhoneNumberEntry } from '@/core/api/channels/phone'
import { unitsToCredits } from '@/core/rules/billing/credits'
import { PHONE_COMMITMENT_VERSION } from '@/core/rules/phone/labels'
import { boardReadinessText, isBoardBindable } from '@/core/rules/phone/setup'
import { audit } from '../company/audit'
import { requireFlag } from '../company/flags'
import { nameOf } from '../company/participants'
import { limitIn } from '../http/operator'
import { conflict, found, invalid } from '../http/refusal'
import { asManager, asOwner, type Call, recordOf } from '../http/route'
import { newId, pairId } from '../ids'
import { newestFirst, now } from '../time'
import { readGrant } from './grants'
import { addNumber, digitsOf } from './numbers'
import { openCallOf, overviewOf, settingsOf, toBoard } from './overview'

const LISTS = ['allow', 'opt_out'] as const

const opened =
  <Answer>(handle: (call: Call) => Answer) =>
  (call: Call) => {
    requireFlag(call, call.company.id, 'kovra_phone')
    return handle(call)
  }

const deviceAt = (call: Call) => recordOf(call, call.db.phoneDevices, 'Device')

function commit(call: Call): void {
  const version = call.body.oneOf('version', [PHONE_COMMITMENT_VERSION])
  const settings = settingsOf(call, call.company.id)
  if (settings.commitment?.version === version) return
  call.db.phoneSettings.put({ ...settings, commitment: { version, at: now() } })
  audit(call, { kind: 'phone_commitment_confirmed', companyId: call.company.id, detail: { version }, forCompany: true })
}

function setPolicy(call: Call): void {
  const { db, body, company } = call
  const policy = {
    summaryAllowed: body.flag('summaryAllowed'),
    memoryAllowed: body.flag('memoryAllowed'),
    inboundAi: body.flag('inboundAi'),
  }
  db.phoneSettings.put({ ...settingsOf(call, company.id), ...policy })
}

function bind(call: Call): void {
  const { db, body, company } = call
  const [boardId, computerId] = [body.text('boardIdHash'), body.text('computerId')]
  const board = found(
    db.phoneBoards.by('company', company.id).find((each) => each.id === boardId && each.computerId === computerId),
    'Board',
  )
  if (db.phoneDevices.by('company', company.id).some((device) => device.boardId === boardId))
    throw conflict('这块话机板已经绑定。')
  const reported = toBoard(call, board)
  if (!board.phone || !isBoardBindable(reported))
    throw conflict(board.usbConnected ? boardReadinessText(reported) : '话机板的 USB 线没有连上。')
  const lineNumber = body.optionalText('lineNumber', 40)
  db.phoneDevices.put({
    id: newId('phone-'),
    companyId: company.id,
    boardId,
    phoneId: board.phone.id,
    label: body.text('label', 100),
    lineLast4: lineNumber ? digitsOf(lineNumber).slice(-4) : undefined,
    carrier: body.optionalText('carrier', 50) ?? undefined,
    grant: null,
    driver: 'auto',
    clipboardClear: false,
  })
}

function change(call: Call): void {
  const { db, body } = call
  const device = deviceAt(call)
  db.phoneDevices.update(
    device,
    body.has('useDriver')
      ? {
          driver: body.oneOf('useDriver', ['auto', 'coredevice', 'wda']),
          clipboardClear: body.flag('useClipboardClear'),
        }
      : { label: body.text('label', 100), carrier: body.optionalText('carrier', 50) ?? undefined },
  )
}

function unbind(call: Call): void {
  const device = deviceAt(call)
  if (openCallOf(call, device)?.state === 'connected') throw conflict('这台设备正在通话，结束后再解绑。', 'device_busy')
  call.db.phoneDevices.remove(device)
}

function grant(call: Call): void {
  const device = deviceAt(call)
  call.db.phoneDevices.update(device, { grant: readGrant(call, device) })
}

function revoke(call: Call): void {
  call.db.phoneDevices.update(deviceAt(call), { grant: null })
}

function listCalls(call: Call): { calls: PhoneCallRecord[] } {
  const { db, company } = call
  const state = call.query('state')
  const wanted = db.phoneCalls.by('company', company.id).filter((row) => !state || row.state === state)
  const calls = newestFirst(wanted, (row) => row.requestedAt)
    .slice(0, limitIn(call, 100))
    .map(({ companyId, usageId, ...row }) => {
      const units = db.usage.get(usageId)?.credits
      const deviceLabel = db.phoneDevices.get(row.deviceId)?.label ?? row.deviceLabel
      return {
        ...row,
        deviceLabel,
        agentName: nameOf(call, row.agentId),
        credits: units ? unitsToCredits(units) : undefined,
      }
    })
  return { calls }
}

function resolve(call: Call): void {
  const { db, body } = call
  const row = recordOf(call, db.phoneCalls, 'Call')
  if (!body.flag('confirmedIdle')) throw invalid('请先确认手机上没有通话。')
  if (row.state !== 'unknown') throw conflict('这通电话已经处理过了。')
  const board = db.phoneBoards.get(db.phoneDevices.get(row.deviceId)?.boardId)
  if (board && !toBoard(call, board).online) throw conflict('设备离线，现在无法核对它的状态。', 'device_offline')
  db.phoneCalls.update(row, { state: 'resolved', billingState: 'free', reservedSeconds: 0 })
}

const listNumbers = ({ db, company }: Call): { numbers: PhoneNumberEntry[] } => ({
  numbers: db.phoneNumbers.by('company', company.id).map(({ id, companyId, ...entry }) => entry),
})

function add(call: Call): void {
  const { body, company } = call
  const [list, label] = [body.oneOf('list', LISTS), body.optionalText('label', 100)]
  addNumber(call, company.id, body.text('number', 40), { list, ...(label && { label }) })
}

function remove(call: Call): void {
  const { db, body, company } = call
  const entry = db.phoneNumbers.get(pairId(company.id, body.oneOf('list', LISTS), body.text('numberHash')))
  if (entry) db.phoneNumbers.remove(entry)
}

export const phoneRoutes = [
  asManager('GET /kovra/phone/overview', overviewOf),
  asOwner('POST /kovra/phone/commitment', opened(commit)),
  asManager('PUT /kovra/phone/settings', opened(setPolicy)),
  asManager('POST /kovra/phone/devices', opened(bind)),
  asManager('PATCH /kovra/phone/devices/:id', opened(change)),
  asManager('DELETE /kovra/phone/devices/:id', opened(unbind)),
  asManager('PUT /kovra/phone/devices/:id/grant', opened(grant)),
  asManager('DELETE /kovra/phone/devices/:id/grant', opened(revoke)),
  asManager('GET /kovra/phone/calls', opened(listCalls)),
  asManager('POST /kovra/phone/calls/:id/resolve', opened(resolve)),
  asManager('GET /kovra/phone/numbers', opened(listNumbers)),
  asManager('POST /kovra/phone/numbers', opened(add)),
  asManager('POST /kovra/phone/numbers/remove', opened(remove)),
]
