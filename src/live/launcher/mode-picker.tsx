import { type ComponentProps, type ReactNode, useState } from 'react'
import type { LiveScene, ResumableCall } from '@/core/api/live/live-calls'
import { useTranslate } from '@/core/i18n'
import { IconButton } from '@/ui/button'
import { IconArrowLeft, IconChatDots, IconCheck, IconChevronRight, IconHistory, IconList, IconPlus } from '@/ui/icons'
import { moveByArrowKeys } from '@/ui/keyboard'
import { Layer } from '@/ui/layers/layer'
import { Popover } from '@/ui/layers/popover'
import { useCallTimeFormatter } from '../records/call-words'
import {
  defaultSceneChoice,
  FREE_CALL_CHOICE,
  hasPackChoice,
  isInterviewWithPacks,
  resumeChoice,
  sceneChoice,
} from '../scene-choices'
import type { SceneChoice } from '../scenes'
import { InterviewStartForm } from './interview-form'
import './mode-picker.css'

interface ChoiceProps {
  scenes: readonly LiveScene[]
  remembered: SceneChoice | null
  onPick(choice: SceneChoice): void
}

export function CallModePicker(props: ChoiceProps & { anchor: Element; sheet: boolean; onClose(): void }) {
  const t = useTranslate()
  const { scenes, remembered, onPick, anchor, sheet, onClose } = props
  const [opened, setOpened] = useState<LiveScene | null>(null)
  const isForm = opened !== null && isInterviewWithPacks(opened)
  const label = isForm ? opened.label : t('live.pick.label')

  const content = (
    <>
      {opened ? (
        <header>
          <IconButton label={t('live.pick.back')} onClick={() => setOpened(null)}>
            <IconArrowLeft />
          </IconButton>
          <h2>{isForm ? opened.label : `${opened.label} · ${t('live.pick.packTitle')}`}</h2>
        </header>
      ) : (
        sheet && <h2>{label}</h2>
      )}
      {isForm ? (
        <InterviewStartForm scene={opened} remembered={remembered} onStart={onPick} />
      ) : (
        <div key={opened?.id} ref={focusDefault} role="menu" aria-label={label} onKeyDown={moveByArrowKeys}>
          {opened ? (
            <PackOptions scenes={scenes} remembered={remembered} onPick={onPick} scene={opened} />
          ) : (
            <SceneOptions scenes={scenes} remembered={remembered} onPick={onPick} onOpen={setOpened} />
          )}
        </div>
      )}
    </>
  )

  return sheet ? (
    <Layer modal onClose={onClose}>
      <button type="button" className="kv-sheet-backdrop" aria-label={t('common.close')} onClick={onClose} />
      <div
        role="dialog"
        aria-modal
        aria-label={label}
        data-edge="bottom"
        className="kv-popover kv-floating kv-action-sheet kv-call-picker"
      >
        {content}
      </div>
    </Layer>
  ) : (
    <Popover anchor={anchor} label={label} onClose={onClose} placement="bottom-end" gap={6} className="kv-call-picker">
      {content}
    </Popover>
  )
}

function focusDefault(menu: HTMLElement | null): void {
  const option = menu?.querySelector<HTMLElement>('[data-default]') ?? menu?.querySelector('button')
  option?.focus({ preventScroll: true })
}

function SceneOptions({ scenes, remembered, onPick, onOpen }: ChoiceProps & { onOpen(scene: LiveScene): void }) {
  const t = useTranslate()
  const preset = defaultSceneChoice(scenes, remembered)

  function optionsOf(scene: LiveScene) {
    const { id, label, description, resumable, packs } = scene
    const more = isInterviewWithPacks(scene) || hasPackChoice(scene)
    const opening = { more, onClick: () => (more ? onOpen(scene) : onPick(sceneChoice(scene))) }
    const isDefault = preset.scene === id
    const pack = isDefault && more && !isInterviewWithPacks(scene) && packs.find(({ id }) => id === preset.pack)
    return resumable ? (
      <fieldset key={id} aria-label={label}>
        <div className="kv-row">
          <OptionText icon={<IconList />} label={label} lines={[description]} />
        </div>
        <ResumeOption call={resumable} isDefault={isDefault} onClick={() => onPick(resumeChoice(scene))} />
        <PickOption
          {...opening}
          icon={<IconPlus />}
          label={t('live.pick.restart')}
          lines={[t('live.pick.restartDesc')]}
        />
      </fieldset>
    ) : (
      <PickOption
        key={id}
        {...opening}
        label={label}
        isDefault={isDefault}
        icon={<IconList />}
        lines={[description, pack ? pack.label : '']}
        last={remembered?.scene === id}
      />
    )
  }

  return (
    <>
      <PickOption
        icon={<IconChatDots />}
        label={t('live.pick.free')}
        lines={[t('live.pick.freeDesc')]}
        isDefault={preset.scene === null}
        last={remembered?.scene === null}
        onClick={() => onPick(FREE_CALL_CHOICE)}
      />
      {scenes.map(optionsOf)}
    </>
  )
}

function PackOptions({ scene, scenes, remembered, onPick }: ChoiceProps & { scene: LiveScene }) {
  const names = (choice: SceneChoice | null, pack: string) => choice?.scene === scene.id && choice.pack === pack
  return scene.packs.map(({ id, label }) => (
    <PickOption
      key={id}
      label={label}
      isDefault={names(defaultSceneChoice(scenes, remembered), id)}
      last={names(remembered, id)}
      onClick={() => onPick({ scene: scene.id, pack: id })}
    />
  ))
}

function ResumeOption({ call, ...option }: { call: ResumableCall; isDefault: boolean; onClick(): void }) {
  const t = useTranslate()
  const when = useCallTimeFormatter()(call.endedAt) || '—'
  const { topic, counts } = call
  const lines = [
    t('live.pick.resumeLead'),
    topic ? t('live.pick.resumeTopic', { topic }) : '',
    t('live.pick.resumeMeta', { when, rules: counts.rules, todo: counts.todo }),
  ]
  return <PickOption {...option} data-resume icon={<IconHistory />} label={t('live.pick.resume')} lines={lines} />
}

interface TextProps {
  icon?: ReactNode
  label: string
  lines?: string[]
  /** It was chosen last time. */
  last?: boolean
}

function PickOption(props: TextProps & ComponentProps<'button'> & { isDefault?: boolean; more?: boolean }) {
  const { icon, label, lines, last, isDefault, more, ...button } = props
  return (
    <button type="button" role="menuitem" className="kv-row" data-default={isDefault || undefined} {...button}>
      <OptionText icon={icon} label={label} lines={lines} last={last} />
      {more && <IconChevronRight />}
    </button>
  )
}

function OptionText({ icon, label, lines = [], last }: TextProps) {
  const t = useTranslate()
  return (
    <>
      {icon}
      <span className="kv-row-main">
        <b className="kv-row-title">{label}</b>
        {lines.filter(Boolean).map((line) => (
          <small key={line} className="kv-row-meta">
            {line}
          </small>
        ))}
      </span>
      {last && (
        <span className="kv-call-last">
          <IconCheck />
          {t('live.pick.last')}
        </span>
      )}
    </>
  )
}
