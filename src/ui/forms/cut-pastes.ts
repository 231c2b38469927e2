import { translate } from '@/core/i18n'
import { useStatusToast } from '@/core/stores/status-toast'

/** Of a pasted text that is too long for its field, the browser takes the beginning without a word. */
export function tellOfCutPastes(): void {
  addEventListener('paste', ({ target, clipboardData, defaultPrevented }) => {
    const isField = target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement
    if (!isField || target.readOnly || defaultPrevented) return
    const { value, maxLength, selectionStart, selectionEnd } = target
    const pasted = clipboardData?.getData('text').replace(/\r|\n+$/g, '') ?? ''
    // A field for an address doesn't tell its selection: it may all be replaced.
    const kept = value.length - (selectionEnd ?? value.length) + (selectionStart ?? 0)
    if (maxLength >= 0 && kept + pasted.length > maxLength)
      useStatusToast.getState().show(translate('common.pasteCut', { n: maxLength }))
  })
}
