import { useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { loadPhoneOverview, type PhoneOverview, phoneApi } from '@/core/api/channels/phone'
import { useResource } from '@/core/resource'
import { phoneSetupChecklist } from '@/core/rules/phone/setup'
import { Card } from '@/ui/card'
import { IconPhone } from '@/ui/icons'
import { EmptyState, LoadFailed, Skeleton } from '@/ui/states'
import { Tabs } from '@/ui/tabs'
import { PhoneCallLog, ResolveUnknownCallDialog } from './call-log'
import { PhoneCallPolicy, PhoneCommitmentDialog } from './call-policy'
import { PhoneCreditsCard } from './credits-card'
import {
  BindPhoneBoardDialog,
  EditPhoneDeviceDialog,
  PhoneUseSettingsDialog,
  UnbindPhoneDeviceDialog,
} from './device-dialogs'
import { PhoneDeviceList } from './devices'
import { PhoneDeviceGrants } from './grant-dialog'
import { PhoneNumberLists } from './number-lists'
import { type DialogEnds, NoticeBox, type PhoneDialog } from './parts'
import { PhoneAlertList, PhoneSetupSteps } from './setup'
import './phone.css'

type Section = 'calls' | 'numbers' | 'settings'

export function PhoneChannelAdmin() {
  const [revision, setRevision] = useState(0)
  const { data: overview, error, reload } = useResource('phone-overview', loadPhoneOverview, { revision })
  const numbers = useResource('phone-numbers', phoneApi.numbers, { revision })
  const [dialog, setDialog] = useState<PhoneDialog | null>(null)
  const [section, setSection] = useState<Section>('calls')
  const numberField = useRef<HTMLInputElement>(null)

  if (!overview) return <Card>{error ? <LoadFailed error={error} onRetry={reload} /> : <Skeleton rows={4} />}</Card>
  if (!overview.enabled) {
    return (
      <Card>
        <EmptyState icon={<IconPhone />} hint="电话能力由平台为企业开通，开通后这里会引导你接入设备、授权员工。">
          企业还没有开通数字员工打电话
        </EmptyState>
      </Card>
    )
  }

  const refresh = () => setRevision((count) => count + 1)
  const close = () => setDialog(null)

  function done() {
    // A late answer must not close the dialog that was opened since.
    setDialog((open) => (open === dialog ? null : open))
    refresh()
  }

  // The lists lie below the window's edge; the focus brings them into sight.
  function addNumbers() {
    flushSync(() => setSection('numbers'))
    numberField.current?.focus()
  }

  const entries = numbers.data?.numbers
  const steps = phoneSetupChecklist(overview, entries?.filter(({ list }) => list === 'allow').length ?? null)
  const tabs = [
    { key: 'calls', label: '通话记录' },
    { key: 'numbers', label: entries ? `号码名单（${entries.length}）` : '号码名单' },
    { key: 'settings', label: '通话策略' },
  ] as const

  return (
    <>
      <NoticeBox>{error}</NoticeBox>
      <PhoneAlertList overview={overview} open={setDialog} />
      <PhoneSetupSteps steps={steps} overview={overview} open={setDialog} addNumbers={addNumbers} />
      <PhoneCreditsCard credits={overview.credits} />
      <PhoneDeviceList overview={overview} open={setDialog} refresh={refresh} />
      <Card className="kv-channel-stack">
        <Tabs<Section> tabs={tabs} active={section} onChange={setSection} />
        {section === 'calls' && <PhoneCallLog key={revision} open={setDialog} />}
        {section === 'numbers' && <PhoneNumberLists numbers={numbers} fieldRef={numberField} changed={refresh} />}
        {section === 'settings' && <PhoneCallPolicy settings={overview.settings} done={refresh} open={setDialog} />}
      </Card>
      {dialog && dialogOf(dialog, overview, { close, done })}
    </>
  )
}

function dialogOf(dialog: PhoneDialog, overview: PhoneOverview, ends: DialogEnds) {
  switch (dialog.kind) {
    case 'commit':
      return <PhoneCommitmentDialog settings={overview.settings} {...ends} />
    case 'bind':
      return <BindPhoneBoardDialog board={dialog.board} {...ends} />
    case 'grant':
      return <PhoneDeviceGrants device={dialog.device} overview={overview} {...ends} />
    case 'use':
      return <PhoneUseSettingsDialog device={dialog.device} {...ends} />
    case 'rename':
      return <EditPhoneDeviceDialog device={dialog.device} {...ends} />
    case 'unbind':
      return <UnbindPhoneDeviceDialog device={dialog.device} {...ends} />
    case 'resolve':
      return <ResolveUnknownCallDialog callId={dialog.callId} deviceLabel={dialog.deviceLabel} {...ends} />
  }
}
