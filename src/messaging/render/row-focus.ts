/** For a button whose press takes it away: the keyboard would otherwise start again at the top of the page. */
export function leaveFocusWithRow(button: HTMLElement): void {
  if (!button.matches(':focus-visible')) return
  button.closest('.kv-msg')?.closest<HTMLElement>('[tabindex]')?.focus({ preventScroll: true })
}
