import { type ComponentProps, useState } from 'react'
import type { LiveConfig } from '@/core/api/live/live-calls'
import type { Requirement } from '@/core/api/live/requirements'
import { useTranslate } from '@/core/i18n'
import type { CallButtonState } from '@/core/rules/live/call-button'
import { useUserId } from '@/core/session/session'
import { Button, IconButton } from '@/ui/button'
import { IconChevronDown, IconHistory, IconList, IconPhone } from '@/ui/icons'
import { moveByArrowKeys } from '@/ui/keyboard'
import { ActionSheet } from '@/ui/layers/action-sheet'
import { MenuItemButton } from '@/ui/layers/menu-item'
import { Popover, usePopover } from '@/ui/layers/popover'
import { TypingDots } from '@/ui/typing-dots'
import { useLiveCall, useRunningCall } from '../call/store'
import { CallModePicker, RequirementDialog } from '../lazy-layers'
import { CallHistoryDialog } from '../records/dialogs'
import { readSceneChoice, requirementInterviewChoice } from '../scene-choices'
import { type CallTarget, useCallTargets } from './call-targets'
import { useCallButtonState, useOngoingCall } from './use-call-button'
import '../question.css'
import './launcher.css'

type EntryProps = { conversationId: string }
type ActionsProps = EntryProps & { config: LiveConfig; mobile: boolean }

export const ConversationCallEntry = (props: EntryProps) => (
  <CallEntry key={props.conversationId} {...props} mobile={false} />
)
export const MobileConversationCallEntry = (props: EntryProps) => (
  <CallEntry key={props.conversationId} {...props} mobile />
)

function CallEntry({ conversationId, mobile }: EntryProps & { mobile: boolean }) {
  const t = useTranslate()
  const [historyOpen, setHistoryOpen] = useState(false)
  const targets = useCallTargets(conversationId)
  if (!targets) return null
  const { config, agents, names } = targets
  const isGroup = agents.length > 1
  const shared = { conversationId, config, mobile }
  return (
    <div className="kv-call-entry" data-phone={mobile || undefined}>
      {!mobile && (
        <IconButton label={t('live.history')} onClick={() => setHistoryOpen(true)}>
          <IconHistory />
        </IconButton>
      )}
      {isGroup ? (
        <GroupCallMenu {...shared} agents={agents} />
      ) : (
        agents.map((agent) => <CallActionsBar key={agent.agentId} {...shared} agent={agent} />)
      )}
      {historyOpen && (
        <CallHistoryDialog
          conversationId={conversationId}
          name={names.join(' / ')}
          onClose={() => setHistoryOpen(false)}
        />
      )}
    </div>
  )
}

interface CallButtonProps extends ComponentProps<'button'> {
  state: CallButtonState
  label: string
  mobile: boolean
  menu: boolean
  waiting?: boolean
}

/** A button that can't call is greyed but can be pressed, so that it can say why. */
function CallButton({ state, label, mobile, menu, waiting, ...button }: CallButtonProps) {
  const isWorded = !mobile || state === 'rejoin'
  return (
    <Button
      {...button}
      className="kv-call-button"
      icon={waiting ? <TypingDots /> : <IconPhone />}
      aria-label={isWorded ? undefined : button.title}
      aria-disabled={state !== 'idle' && state !== 'rejoin'}
      data-state={state}
    >
      {isWorded && <span className="kv-call-word">{label}</span>}
      {menu && !mobile && <IconChevronDown />}
    </Button>
  )
}

function CallActionsBar({ conversationId, agent, config, mobile }: ActionsProps & { agent: CallTarget }) {
  const t = useTranslate()
  const button = useCallButtonState({ conversationId, ...agent }, config)
  const { state, label, title, waiting, question, tip, callRef, begin, closeQuestion: onClose } = button
  const [libraryOpen, setLibraryOpen] = useState(false)
  const anchor = callRef.current
  const interviewFor = (requirement: Requirement) => button.onPick(requirementInterviewChoice(requirement))
  return (
    <>
      {button.requirements && <RequirementsButton compact={mobile} onOpen={() => setLibraryOpen(true)} />}
      <CallButton
        ref={callRef}
        state={state}
        label={label}
        title={title}
        waiting={waiting}
        mobile={mobile}
        menu={button.offer}
        aria-haspopup={button.offer ? 'menu' : undefined}
        aria-expanded={button.offer ? question?.kind === 'picker' : undefined}
        onClick={button.onCall}
      />
      <span role="status">{tip && <span className="kv-popover kv-call-tip">{tip}</span>}</span>
      {anchor && question?.kind === 'picker' && button.scenes && (
        <CallModePicker
          anchor={anchor}
          onClose={onClose}
          sheet={mobile}
          scenes={button.scenes}
          remembered={readSceneChoice(agent.agentId)}
          onPick={button.onPick}
        />
      )}
      {libraryOpen && (
        <RequirementDialog
          conversationId={conversationId}
          onInterview={state === 'idle' ? interviewFor : undefined}
          onClose={() => setLibraryOpen(false)}
        />
      )}
      {anchor && question?.kind === 'transfer' && (
        <CallConfirm
          anchor={anchor}
          onClose={onClose}
          label={label}
          text={t('live.transferHint')}
          action={label}
          onGo={() => begin()}
        />
      )}
      {anchor && question?.kind === 'lowBalance' && (
        <CallConfirm
          anchor={anchor}
          onClose={onClose}
          label={t('live.call')}
          text={t('live.quote.lowBalance', { n: question.minutes, rate: question.rate })}
          action={t('live.quote.call')}
          onGo={() => begin(question.choice)}
        />
      )}
    </>
  )
}

function RequirementsButton({ compact, onOpen }: { compact: boolean; onOpen(): void }) {
  const t = useTranslate()
  return compact ? (
    <IconButton label={t('live.req.header')} onClick={onOpen}>
      <IconList />
    </IconButton>
  ) : (
    <Button variant="ghost" icon={<IconList />} title={t('live.req.headerTitle')} onClick={onOpen}>
      <span className="kv-call-word">{t('live.req.header')}</span>
    </Button>
  )
}

function CallConfirm(
  props: Record<'label' | 'text' | 'action', string> & { anchor: Element; onGo(): void; onClose(): void },
) {
  const t = useTranslate()
  const { text, action, onGo, ...popover } = props
  return (
    <Popover {...popover} placement="bottom-end" className="kv-call-question">
      <p>{text}</p>
      <div className="kv-actions">
        <Button onClick={props.onClose}>{t('live.transferCancel')}</Button>
        <Button variant="primary" icon={<IconPhone />} data-autofocus onClick={onGo}>
          {action}
        </Button>
      </div>
    </Popover>
  )
}

function GroupCallMenu({ conversationId, agents, config, mobile }: ActionsProps & { agents: CallTarget[] }) {
  const t = useTranslate()
  const { anchor, trigger, close } = usePopover('menu')
  const [meId, session, ongoing] = [useUserId(), useRunningCall(), useOngoingCall(conversationId)]
  const state = !session ? 'idle' : session.conversationId === conversationId ? 'mine' : 'selfBusy'
  const heading = t('live.group.heading')
  const items = agents.map((agent) => ({
    label: agent.agentName,
    icon: <IconPhone />,
    onSelect() {
      const isOwn = !mobile && ongoing?.startedBy === meId && ongoing.agentId === agent.agentId
      close()
      useLiveCall.getState().begin({ conversationId, ...agent, config, resume: isOwn ? ongoing : undefined })
    },
  }))

  return (
    <>
      <CallButton
        {...(!session && trigger)}
        state={state}
        mobile={mobile}
        menu
        label={t(state === 'mine' ? 'live.inCall' : 'live.call')}
        title={t(state === 'mine' ? 'live.inCall' : 'live.group.choose')}
      />
      {anchor && mobile && <ActionSheet caption={heading} items={items} onClose={close} />}
      {anchor && !mobile && (
        <Popover
          anchor={anchor}
          placement="bottom-end"
          role="menu"
          label={heading}
          className="kv-menu kv-call-menu"
          onKeyDownCapture={moveByArrowKeys}
          onClose={close}
        >
          <small aria-hidden>{heading}</small>
          {items.map((item, index) => (
            <MenuItemButton key={agents[index]?.agentId} item={item} onClick={item.onSelect} />
          ))}
        </Popover>
      )}
    </>
  )
}
