// What a person would lose if this page, or a layer of it, went away now. Whoever takes something away asks here first:
//
// 1. Typed text counts until whoever saves it says so, it stands as before, or its field is gone.
// 2. What is typed to search, or inside `data-kept` (it saves itself, is kept elsewhere, or only confirms), never counts.
//    Anything else to lose is marked `data-unsaved`: choices, a dialog that waits for an answer, a secret shown once.
// 3. Where there is a way out to see (`data-way-out`: a dialog's ×, a phone page's "Back"), no stray press closes over
//    what counts. Escape and Back first move the focus to the way out, and close from there. Menus, pickers and popovers
//    have none, and just close.
// 4. While something would be lost, nothing reloads the page or rebuilds its shell, and the browser asks before it closes.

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
export async function holdPageDuring<Answer>(work: Promise<Answer>): Promise<Answer> {
  const release = holdPage(() => true)
  try {
    return await work
  } finally {
    release()
  }
}

export const wouldLose = () => hasUnsaved() || [...holds].some((isHeld) => isHeld())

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
