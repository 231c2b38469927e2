import { useState } from 'react'
import { loadPhoneOverview, type PhonePolicy, type PhoneSettings, phoneApi } from '@/core/api/channels/phone'
import type { Iso } from '@/core/api/common'
import { dateFormatter } from '@/core/format/time'
import { PhoneCommitmentTexts } from '@/core/rules/phone/labels'
import { lookUp } from '@/core/rules/values'
import { rememberContext } from '@/core/session/session'
import { useCompanyRole } from '@/core/stores/company-role'
import { Button } from '@/ui/button'
import { Toggle } from '@/ui/forms/toggle'
import { IconShieldCheck } from '@/ui/icons'
import { InfoNote } from '@/ui/info-note'
import { ModalDialog } from '@/ui/layers/modal-dialog'
import { useAdminAction } from '../../use-admin-action'
import { ActionDialog, type DialogEnds, NoticeBox, type OpenDialog, SwitchRow } from './parts'

function inBeijing(timeStyle?: 'medium') {
  const format = dateFormatter({ dateStyle: 'short', timeStyle, timeZone: 'Asia/Shanghai' })
  return (time?: Iso) => (time && format(time, 'zh-CN')) || '—'
}
const [formatDay, formatMoment] = [inBeijing(), inBeijing('medium')]

// biome-ignore format: one a line
const SWITCHES = [
  { key: 'summaryAllowed', label: '允许生成通话摘要', hint: '默认关闭。允许后，还要在单个员工的授权里打开。摘要只写结论和待办，不保存完整对话。现在先保存设置，摘要功能上线后按这里生效。' },
  { key: 'memoryAllowed', label: '允许把通话写进员工长期记忆', hint: '默认关闭。允许后，还要在单个员工的授权里打开。号码、证件号、验证码等不会写入。现在先保存设置，功能上线后按这里生效。' },
] as const

/** The server takes all three at once, and a colleague may have changed one since this page was loaded. */
async function changePolicy(change: Partial<PhonePolicy>) {
  const isSameContext = rememberContext()
  const { summaryAllowed, memoryAllowed, inboundAi } = (await loadPhoneOverview()).settings
  // Or the company that was changed to meanwhile would get this one's policy.
  if (isSameContext()) await phoneApi.setPolicy({ summaryAllowed, memoryAllowed, inboundAi, ...change })
}

export function PhoneCallPolicy({ settings, done, open }: { settings: PhoneSettings; done(): void; open: OpenDialog }) {
  const { busy, error, act } = useAdminAction(done)
  const isOwner = useCompanyRole() === 'owner'
  const { commitment } = settings
  return (
    <>
      <NoticeBox>{error}</NoticeBox>
      {SWITCHES.map(({ key, ...texts }) => (
        <SwitchRow
          key={key}
          {...texts}
          on={settings[key]}
          busy={busy !== null}
          onChange={(on) => act(key, () => changePolicy({ [key]: on }))}
        />
      ))}
      <div className="kv-phones-setting">
        <div className="kv-row-main">
          <b className="kv-row-title">使用承诺</b>
          <p className="kv-hint">
            {commitment ? `已确认（${formatDay(commitment.at)}）` : '还没有确认，确认前数字员工不能打电话'}
          </p>
        </div>
        {isOwner && (
          <Button size="small" onClick={() => open({ kind: 'commit' })}>
            {commitment ? '查看' : '确认'}
          </Button>
        )}
      </div>
      <InfoNote>
        不录音：通话内容只实时发送给语音模型处理，珂沃和员工电脑都不保存录音。来电默认不由 AI 接听，会记成未接来电。
      </InfoNote>
    </>
  )
}

export function PhoneCommitmentDialog({ settings, ...ends }: DialogEnds & { settings: PhoneSettings }) {
  const [agreed, setAgreed] = useState(false)
  const { commitment } = settings
  const version = commitment?.version ?? settings.commitmentVersion
  const sentences = lookUp(PhoneCommitmentTexts, version)
  const frame = { title: '使用承诺', width: 520 }
  const text = sentences ? (
    <>
      <p>开通电话前，请企业所有者确认以下承诺。确认记录写入操作日志。</p>
      <ul className="kv-phones-promises">
        {sentences.map((sentence) => (
          <li key={sentence}>
            <IconShieldCheck />
            {sentence}
          </li>
        ))}
      </ul>
    </>
  ) : (
    <NoticeBox tone="amber">当前版本的应用还不能显示这份使用承诺，请先更新应用。</NoticeBox>
  )

  // Nobody is asked to confirm a text that isn't shown.
  if (commitment || !sentences) {
    return (
      <ModalDialog {...frame} footer={<Button onClick={ends.close}>关闭</Button>} onClose={ends.close}>
        {text}
        {commitment && <p className="kv-hint">已于 {formatMoment(commitment.at)} 确认。</p>}
      </ModalDialog>
    )
  }
  return (
    <ActionDialog
      {...frame}
      labels={['确认承诺', '提交中…']}
      disabled={!agreed}
      {...ends}
      onSubmit={() => phoneApi.commit(version)}
    >
      {text}
      <Toggle label="我已阅读，并代表企业确认" checked={agreed} onCheckedChange={setAgreed} />
    </ActionDialog>
  )
}
