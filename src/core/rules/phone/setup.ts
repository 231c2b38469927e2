import type { PhoneBoard, PhoneCredits, PhoneDevice, PhoneOverview } from '../../api/channels/phone'

export interface PhoneSetupStep {
  key: 'commitment' | 'device' | 'grant' | 'numbers' | 'credits'
  title: string
  done: boolean
  hint: string
}

interface PhoneAlert {
  key: string
  tone: 'red' | 'amber'
  deviceId?: string
  callId?: string
  text: string
}

export const isDeviceReady = ({ status }: PhoneDevice) => status === 'ready' || status === 'in_call'

/** The phone itself may connect again after binding. */
export const isBoardBindable = ({ online, paired, compatible, usbConnected }: PhoneBoard) =>
  online && paired && compatible && usbConnected

export function boardReadinessText({ online, compatible, paired, hfpConnected }: PhoneBoard): string {
  if (!online) return '最近没有在线：检查 USB 线和话机服务'
  if (!compatible) return '话机服务或固件版本不受支持，请先按运维手册升级'
  if (!paired) return '还没有配对手机：按话机板上的配对键，在手机蓝牙里选择它'
  return hfpConnected ? '已连接手机，可以绑定' : '已配对，手机暂时没连上；绑定后可以再连接'
}

export const creditsTooLowForCall = ({ creditsPerMinute, wallet }: PhoneCredits) =>
  creditsPerMinute !== null && wallet.enforced && Number(wallet.balanceCredits) < creditsPerMinute

const callingGrants = ({ devices }: PhoneOverview) => devices.flatMap(({ grant }) => (grant?.callEnabled ? grant : []))

export function phoneSetupChecklist(overview: PhoneOverview, allowlistCount: number | null): PhoneSetupStep[] {
  const { settings, devices, unboundBoards, credits } = overview
  const grants = callingGrants(overview)
  return [
    {
      key: 'commitment',
      title: '确认使用承诺',
      done: Boolean(settings.commitment),
      hint: '企业所有者确认只联系有业务往来的对象、AI 身份不隐瞒。',
    },
    {
      key: 'device',
      title: '接入手机设备',
      done: devices.length > 0,
      hint: unboundBoards.length
        ? `有 ${unboundBoards.length} 块话机板等待绑定。`
        : '把话机板插到员工专属电脑，按键配对手机后，在这里绑定。',
    },
    {
      key: 'grant',
      title: '授权数字员工打电话',
      done: grants.length > 0,
      hint: '为设备选一位数字员工，并设定能打哪些号码、要不要审批。',
    },
    {
      key: 'numbers',
      title: '准备可拨打的号码',
      done: Boolean(allowlistCount) || grants.some(({ numberScope }) => numberScope === 'any'),
      hint: '把客户、供应商的号码加入白名单。',
    },
    {
      key: 'credits',
      title: '钱包有积分',
      done: !creditsTooLowForCall(credits),
      hint:
        credits.creditsPerMinute === null
          ? '电话还未定价，暂不计费。'
          : '电话按通话秒数从企业钱包扣积分；积分由平台按合同发放，请联系商务。',
    },
  ]
}

export function phoneAlerts(overview: PhoneOverview): PhoneAlert[] {
  const alerts: PhoneAlert[] = []
  for (const { id, label, status, liveCall } of overview.devices) {
    const raise = (kind: string, text: string, callId?: string) =>
      alerts.push({ key: `${kind}-${id}`, tone: 'red', deviceId: id, callId, text: `「${label}」${text}` })
    if (liveCall?.state === 'unknown') raise('unknown', '有一通电话结果未知，这台设备已暂停拨号。', liveCall.id)
    else if (status === 'unresolved_call') raise('bridge', '的话机服务记着一通未处理的电话。')
    if (status === 'phone_mismatch') raise('mismatch', '现在连的不是绑定时的那部手机，已暂停拨号。')
  }
  if (overview.settings.commitment && callingGrants(overview).length > 0 && creditsTooLowForCall(overview.credits)) {
    alerts.push({
      key: 'credits',
      tone: 'amber',
      text: '企业积分不够打一分钟电话，数字员工暂时不能打电话。请联系商务充值。',
    })
  }
  return alerts
}
