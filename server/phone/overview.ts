import type {
  PhoneAgentOption,
  PhoneBoard,
  PhoneCredits,
  PhoneDevice,
  PhoneOverview,
  PhoneUseInfo,
} from '@/core/api/channels/phone'
import { sumOf } from '@/core/rules/lists'
import { PHONE_COMMITMENT_VERSION } from '@/core/rules/phone/labels'
import type { App } from '../app'
import { phoneUsage } from '../billing/reports'
import { flagsOf } from '../company/flags'
import { employeeOf, employeesOf } from '../company/participants'
import { computerOf } from '../computers/computers'
import type { EmployeeRecord } from '../employees/records'
import type { Call } from '../http/route'
import { openOperations } from '../templates/capabilities'
import type { BoardRecord, PhoneDeviceRecord } from './records'

const FIRST_IOS_WITH_DEVELOPER_SERVICE = 27

const NEXT = {
  offline: '这台电脑不在线。开机并连上网络后，设备会自动恢复。',
  board_disconnected: '检查话机板的 USB 线，重新插好。',
  needs_upgrade: '话机服务或固件版本过旧，请联系平台升级。',
  unresolved_call: '先确认手机上没有通话，再处理这通电话。',
  phone_disconnected: '打开手机蓝牙，把手机放回话机板附近。',
  phone_mismatch: '换回原来的手机，或解绑后重新绑定。',
  in_call: '',
  ready: '',
}

const NEXT_FOR_USE = {
  use_offline: '用 USB 线把手机连到在线的电脑上。',
  use_phone_mismatch: '现在连着的不是绑定的那部手机。',
  use_in_call: '通话结束后可以继续操作。',
  use_unsupported: '这个 iOS 版本不能用开发者服务，请改用珂沃 Runner。',
  use_locked: '请解锁手机。',
  use_ready: '',
}

export const settingsOf = ({ db }: App, companyId: string) =>
  db.phoneSettings.get(companyId) ?? {
    id: companyId,
    companyId,
    summaryAllowed: false,
    memoryAllowed: false,
    inboundAi: false,
    commitment: null,
  }

export function toAgentOption(app: App, employee: EmployeeRecord): PhoneAgentOption {
  const operations = openOperations(app, employee, 'phone', ['call', 'use'])
  return {
    id: employee.id,
    name: employee.name,
    computerId: employee.config.computerId ?? null,
    eligible: operations.length > 0,
    operations,
  }
}

export function toBoard(app: App, { id, companyId, phone, ...reported }: BoardRecord): PhoneBoard {
  const computer = computerOf(app, companyId, reported.computerId)
  const online = computer !== undefined && computer.status !== 'offline'
  return {
    ...reported,
    boardIdHash: id,
    computerName: computer?.name,
    phoneOs: phone?.os,
    online,
    paired: phone !== null,
  }
}

export const openCallOf = ({ db }: App, device: PhoneDeviceRecord) =>
  db.phoneCalls
    .by('company', device.companyId)
    .find(({ deviceId, state }) => deviceId === device.id && (state === 'connected' || state === 'unknown'))

function statusOf(app: App, device: PhoneDeviceRecord, board: BoardRecord): keyof typeof NEXT {
  const call = openCallOf(app, device)
  if (!toBoard(app, board).online) return 'offline'
  if (!board.usbConnected) return 'board_disconnected'
  if (!board.compatible) return 'needs_upgrade'
  if (call?.state === 'unknown') return 'unresolved_call'
  if (!board.hfpConnected) return 'phone_disconnected'
  if (board.phone?.id !== device.phoneId) return 'phone_mismatch'
  return call ? 'in_call' : 'ready'
}

function operationOf(
  { driver, clipboardClear }: PhoneDeviceRecord,
  phone: NonNullable<BoardRecord['phone']>,
  deviceStatus: string,
): PhoneUseInfo {
  const isRecent = Number.parseInt(phone.version, 10) >= FIRST_IOS_WITH_DEVELOPER_SERVICE
  const holds = {
    use_offline: deviceStatus === 'offline',
    use_phone_mismatch: deviceStatus === 'phone_mismatch',
    use_in_call: deviceStatus === 'in_call',
    use_unsupported: driver === 'coredevice' && !isRecent,
    use_locked: phone.locked,
  }
  const status = (Object.keys(holds) as (keyof typeof holds)[]).find((key) => holds[key]) ?? 'use_ready'
  const inUse = driver === 'auto' ? (isRecent ? 'coredevice' : 'wda') : driver
  return {
    status,
    next: NEXT_FOR_USE[status],
    driver,
    clipboardClear,
    report: { iosVersion: phone.version, driver: inUse },
  }
}

function toDevice(app: App, device: PhoneDeviceRecord, board: BoardRecord, useEnabled: boolean): PhoneDevice {
  const { id, label, lineLast4, carrier, grant } = device
  const { computerId, computerName, phoneOs, hardwareModel } = toBoard(app, board)
  const grantee = grant && employeeOf(app, device.companyId, grant.agentId)
  const [status, call] = [statusOf(app, device, board), openCallOf(app, device)]
  return {
    id,
    label,
    lineLast4,
    carrier,
    computerId,
    computerName,
    phoneOs,
    status,
    next: NEXT[status],
    report: { hardwareModel },
    grant: grant && grantee ? { ...grant, agentName: grantee.name } : null,
    liveCall: call && { id: call.id, state: call.state },
    use: useEnabled && board.phone?.os === 'ios' ? operationOf(device, board.phone, status) : undefined,
  }
}

function creditsOf(app: App, companyId: string): PhoneCredits {
  const usage = phoneUsage(app, companyId)
  return { ...usage, reservedSeconds: sumOf(usage.byAgent, (row) => row.reservedSeconds) }
}

export function overviewOf(call: Call): PhoneOverview {
  const { db, company } = call
  const { kovra_phone: enabled, kovra_phone_use } = flagsOf(call, company.id)
  const useEnabled = enabled && kovra_phone_use
  const { id, companyId, ...settings } = settingsOf(call, company.id)
  const devices = enabled ? db.phoneDevices.by('company', companyId) : []
  const boards = enabled ? db.phoneBoards.by('company', companyId) : []
  return {
    enabled,
    useEnabled,
    settings: { ...settings, commitmentVersion: PHONE_COMMITMENT_VERSION },
    agents: employeesOf(call, companyId).map((employee) => toAgentOption(call, employee)),
    devices: devices.flatMap((device) => {
      const board = db.phoneBoards.get(device.boardId)
      return board ? toDevice(call, device, board, useEnabled) : []
    }),
    unboundBoards: boards
      .filter(
        (board) =>
          computerOf(call, companyId, board.computerId) && !devices.some(({ boardId }) => boardId === board.id),
      )
      .map((board) => toBoard(call, board)),
    credits: creditsOf(call, companyId),
  }
}
