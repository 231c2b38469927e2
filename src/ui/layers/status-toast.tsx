import { createPortal } from 'react-dom'
import { useStatusToast } from '@/core/stores/status-toast'
import { joinClassNames } from '../class-names'
import { usePassing } from '../use-passing'

const STATUS_TOAST_MS = 5000

/** The one passing line of status. It stays in reach, and is read out, while a dialog is open. */
export function StatusToast() {
  const { text, tone, seq, dismiss } = useStatusToast()

  usePassing(text && seq, STATUS_TOAST_MS, () => dismiss(seq))

  // The empty region stays, since screen readers miss one that arrives together with its text.
  return createPortal(
    <div role="status" className="kv-status-line" data-above-layers>
      {text && (
        <button
          key={seq}
          type="button"
          className={joinClassNames('kv-toast', tone !== 'neutral' && 'kv-toast-warn')}
          onMouseDown={(event) => event.preventDefault()}
          onClick={() => dismiss(seq)}
        >
          {text}
        </button>
      )}
    </div>,
    document.body,
  )
}
