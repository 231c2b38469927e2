import { useState } from 'react'
import { type PhoneBoard, type PhoneDevice, phoneApi } from '@/core/api/channels/phone'
import { IosAutomationModes } from '@/core/rules/phone/labels'
import { TextField } from '@/ui/console/fields'
import { ActionDialog, computerNameOf, type DialogEnds, RadioCards, SwitchRow } from './parts'

type DeviceDialogProps = DialogEnds & { device: PhoneDevice }

const NAME_FIELD = { label: '设备名称', required: true, maxLength: 100, 'data-autofocus': true }

export function BindPhoneBoardDialog({ board, ...ends }: DialogEnds & { board: PhoneBoard }) {
  const [label, setLabel] = useState('')
  const [lineNumber, setLineNumber] = useState('')
  const [carrier, setCarrier] = useState('')
  const { computerId, boardIdHash } = board
  const bind = () =>
    phoneApi.bind({
      computerId,
      boardIdHash,
      label,
      lineNumber: lineNumber || undefined,
      carrier: carrier || undefined,
    })
  return (
    <ActionDialog title="绑定话机板" labels={['绑定', '绑定中…']} disabled={!label.trim()} {...ends} onSubmit={bind}>
      <p>接在「{computerNameOf(board)}」上的话机板。绑定后，这块板只为这部手机服务；换手机需要先解绑。</p>
      <TextField {...NAME_FIELD} placeholder="例如：客服一号机" value={label} onChange={setLabel} />
      <TextField
        label="本机号码（选填，只保存尾号四位）"
        inputMode="tel"
        placeholder="方便在通话记录里认出是哪部手机"
        value={lineNumber}
        onChange={setLineNumber}
      />
      <TextField
        label="运营商（选填）"
        maxLength={50}
        placeholder="例如：中国移动"
        value={carrier}
        onChange={setCarrier}
      />
    </ActionDialog>
  )
}

export function EditPhoneDeviceDialog({ device, ...ends }: DeviceDialogProps) {
  const [label, setLabel] = useState(device.label)
  const [carrier, setCarrier] = useState(device.carrier ?? '')
  return (
    <ActionDialog
      title="修改设备信息"
      labels={['保存', '保存中…']}
      disabled={!label.trim()}
      {...ends}
      onSubmit={() => phoneApi.change(device.id, { label, carrier })}
    >
      <TextField {...NAME_FIELD} value={label} onChange={setLabel} />
      <TextField label="运营商" maxLength={50} value={carrier} onChange={setCarrier} />
    </ActionDialog>
  )
}

export function UnbindPhoneDeviceDialog({ device: { id, label, grant }, ...ends }: DeviceDialogProps) {
  return (
    <ActionDialog
      title={`解绑「${label}」`}
      labels={['确认解绑', '解绑中…']}
      variant="danger"
      {...ends}
      onSubmit={() => phoneApi.unbind(id)}
    >
      <div className="grid gap-1">
        <p>解绑后：</p>
        <ul className="kv-phones-points list-disc">
          <li>{grant && `${grant.agentName || '数字员工'}不能再用这部手机打电话；`}授权一并撤销。</li>
          <li>通话记录和用量保留。</li>
          <li>这块话机板可以重新绑定。</li>
        </ul>
      </div>
    </ActionDialog>
  )
}

export function PhoneUseSettingsDialog({ device: { id, label, use }, ...ends }: DeviceDialogProps) {
  const [driver, setDriver] = useState(use?.driver ?? 'auto')
  const [clipboardClear, setClipboardClear] = useState(use?.clipboardClear ?? false)
  return (
    <ActionDialog
      title={`${label} · 手机操作设置`}
      width={520}
      labels={['保存', '保存中…']}
      {...ends}
      onSubmit={() => phoneApi.change(id, { useDriver: driver, useClipboardClear: clipboardClear })}
    >
      <RadioCards
        label="操作方式"
        options={IosAutomationModes}
        chosen={driver}
        onChoose={({ key }) => setDriver(key)}
      />
      <SwitchRow
        label="输入时可以清空剪贴板"
        hint="开发者服务靠粘贴输入中文。剪贴板里有不能完整备份的内容时，默认不输入、请人处理；打开后先清空再输入。只适合专用手机。"
        on={clipboardClear}
        onChange={setClipboardClear}
      />
    </ActionDialog>
  )
}
