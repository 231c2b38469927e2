import type { ComponentProps, MouseEvent } from 'react'
import { useBaseTranslate } from '@/core/i18n'
import { IconButton } from '../button'
import { joinClassNames } from '../class-names'
import { CloseIcon, IconSearch } from '../icons'

interface SearchFieldProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange'> {
  label: string
  value: string
  onValueChange: (value: string) => void
  /** The keys that lead here, shown while the field is empty. */
  shortcut?: string
  clearLabel?: string
}

export function SearchField({
  label,
  value,
  onValueChange,
  shortcut,
  clearLabel,
  className,
  ...input
}: SearchFieldProps) {
  const t = useBaseTranslate()

  function clear({ currentTarget }: MouseEvent<HTMLElement>) {
    onValueChange('')
    currentTarget.closest('label')?.control?.focus()
  }

  return (
    <label className={joinClassNames('kv-search', className)}>
      <IconSearch />
      <input
        type="search"
        enterKeyHint="search"
        autoCapitalize="none"
        autoComplete="off"
        autoCorrect="off"
        aria-label={label}
        placeholder={label}
        {...input}
        value={value}
        onChange={(event) => onValueChange(event.target.value)}
      />
      {value ? (
        <IconButton
          label={clearLabel ?? t('mclist.clearSearch')}
          onMouseDown={(event) => event.preventDefault()}
          onClick={clear}
        >
          <CloseIcon />
        </IconButton>
      ) : (
        shortcut && <kbd className="kv-key">{shortcut}</kbd>
      )}
    </label>
  )
}
