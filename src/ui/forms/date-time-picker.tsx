import {
  formatPickerValue,
  PICKER_EDGE_PX,
  PICKER_GAP_PX,
  PICKER_WIDTHS,
  type PickerMode,
} from '@/core/format/date-values'
import { useLocaleCode, useTranslate } from '@/core/i18n'
import { joinClassNames } from '../class-names'
import { GlyphCalendar } from '../icons'
import { Popover, usePopover } from '../layers/popover'
import { DateTimePanel } from './date-time-panel'
import { useFieldAria } from './field-context'

interface DateTimePickerProps {
  /** Local time, "YYYY-MM-DD" or "YYYY-MM-DDTHH:MM". What is reported always has the time, or is empty. */
  value: string
  onChange: (value: string) => void
  mode: PickerMode
  placeholder?: string
  ariaLabel?: string
  allowClear?: boolean
  disabled?: boolean
  compact?: boolean
  className?: string
}

export function DateTimePicker(props: DateTimePickerProps) {
  const { value, onChange, mode, placeholder = '—', ariaLabel, allowClear, disabled, compact, className } = props
  const t = useTranslate()
  const { anchor, trigger, close } = usePopover()
  const fieldAria = useFieldAria()
  const shown = formatPickerValue(value, mode, '', useLocaleCode())

  return (
    <>
      <button
        type="button"
        {...trigger}
        {...fieldAria}
        aria-label={ariaLabel && `${ariaLabel}: ${shown || placeholder}`}
        disabled={disabled}
        className={joinClassNames(compact ? 'kv-pick' : 'kv-input kv-chooser', className)}
      >
        <span className={joinClassNames('kv-cut whitespace-pre', !shown && 'kv-none')}>{shown || placeholder}</span>
        <GlyphCalendar />
      </button>
      {anchor && !disabled && (
        <Popover
          anchor={anchor}
          onClose={close}
          label={ariaLabel ?? t('picker.chooseDate')}
          gap={PICKER_GAP_PX}
          edge={PICKER_EDGE_PX}
          style={{ width: PICKER_WIDTHS[mode], maxWidth: `calc(100vw - ${2 * PICKER_EDGE_PX}px)` }}
        >
          <DateTimePanel value={value} mode={mode} allowClear={allowClear} onChange={onChange} onDone={close} />
        </Popover>
      )}
    </>
  )
}
