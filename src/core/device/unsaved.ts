// What was typed goes only by a press that means it.
//
// A stray press closes no layer over it. The first Escape or Back moves the focus to the layer's way out (`data-way-out`:
// a dialog's ×, a phone page's "Back"), the next one closes. Menus, pickers and popovers have no way out to show, and just
// close. Until it is safe, nothing reloads the page or changes its layout, and the browser asks before it closes.
//
// It is safe once its form is saved (`noteSaving`), once it stands as before, and from the start in a search or inside
// `data-kept`: there it saves itself, is kept elsewhere, or only confirms. `data-unsaved` marks whatever else would be lost:
// choices, a request under way, a secret that is shown once.

import { IS_DESKTOP_SHELL } from './surface'

type Field = HTMLInputElement | HTMLTextAreaElement

const TYPED_INTO =
  'input:not([type="search"], [type="checkbox"], [type="radio"], [type="file"], [role="combobox"]), textarea'

const isTypedInto = (target: EventTarget | null): target is Field =>
  target instanceof Element && target.matches(TYPED_INTO) && !target.closest('[data-kept], search')

/** The text that a field held before anybody typed. */
const before = new WeakMap<Field, string>()
/** What was typed into, each with the last event that changed it. */
const edited = new Map<Field, Event>()

function watchField(event: Event) {
  const { type, target } = event
  if (!isTypedInto(target)) return
  if (type === 'input') edited.set(target, event)
  else if (!edited.has(target)) before.set(target, target.value)
}

export function hasUnsaved(within: ParentNode | null = document): boolean {
  for (const field of edited.keys()) if (!field.isConnected || field.value === before.get(field)) edited.delete(field)
  return [...edited.keys(), ...document.querySelectorAll('[data-unsaved]')].some((each) => within?.contains(each))
}

/** For a form that is being sent. Call the answer once that is saved: what was typed meanwhile still counts. */
export function noteSaving(form: Element | null): () => void {
  const sent = [...edited].filter(([field]) => form?.contains(field))
  return () => {
    for (const [field, last] of sent) if (edited.get(field) === last) edited.delete(field)
  }
}

const holds = new Set<() => boolean>()

/** For what stands in no field, such as a call or a transfer: `isHeld` is asked each time. Returns its remover. */
export function holdPage(isHeld: () => boolean): () => void {
  holds.add(isHeld)
  return () => void holds.delete(isHeld)
}

/** Holds the page until the work has ended, in whichever way. */
export const holdPageDuring = <Answer>(work: Promise<Answer>) => work.finally(holdPage(() => true))

export const wouldLose = () => hasUnsaved() || [...holds].some((isHeld) => isHeld())

/** For whoever has agreed to lose it: a request that is still under way would have the browser ask once more. */
export function reloadAnyway(): void {
  holds.clear()
  location.reload()
}

const RECHECK_MS = 500

/** Acts at once or, while `isAtStake`, as soon as nothing is any more. Returns its canceller. */
export function onceSafe(isAtStake: () => boolean, act: () => void): () => void {
  function check() {
    if (isAtStake()) return
    clearInterval(timer)
    act()
  }
  const timer = setInterval(check, RECHECK_MS)
  check()
  return () => clearInterval(timer)
}

for (const type of ['focusin', 'beforeinput', 'input']) globalThis.document?.addEventListener(type, watchField, true)
globalThis.window?.addEventListener('beforeunload', (leaving) => {
  // The desktop app's window would stay open without a question.
  if (!IS_DESKTOP_SHELL && wouldLose()) leaving.preventDefault()
})
