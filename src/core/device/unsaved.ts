// What a person would lose if this page, or a layer of it, went away now. Whoever takes something away asks here first:
//
// 1. Typed text counts until the server has taken it, it stands as before, or its field is gone. No form need say so.
// 2. What is typed to search, or inside `data-kept` (kept elsewhere, or worth nothing), never counts. What was chosen
//    rather than typed counts where a form marks itself `data-unsaved`, as a dialog does while it waits for an answer,
//    and a secret that is shown only once until it has been copied.
// 3. A stray press, Escape or Back closes no layer over unsaved text; the layer's own buttons do.
// 4. While something would be lost, nothing reloads the page or rebuilds its shell, and closing it asks.

type Field = HTMLInputElement | HTMLTextAreaElement

const TYPED_INTO =
  'input:not([type="search"], [type="checkbox"], [type="radio"], [type="file"], [role="combobox"]), textarea'

const isTypedInto = (target: EventTarget | null): target is Field =>
  target instanceof Element && target.matches(TYPED_INTO) && !target.closest('[data-kept], search')

/** The text that a field held before anybody typed. */
const before = new WeakMap<Field, string>()
const edited = new Set<Field>()

function watchField({ type, target }: Event) {
  if (!isTypedInto(target)) return
  if (type === 'input') edited.add(target)
  else if (!edited.has(target)) before.set(target, target.value)
}

export function hasUnsaved(within: ParentNode | null = document): boolean {
  for (const field of edited) if (!field.isConnected || field.value === before.get(field)) edited.delete(field)
  return [...edited, ...document.querySelectorAll('[data-unsaved]')].some((each) => within?.contains(each))
}

/** How a text stands in a request's JSON, whole: as it is, trimmed, or as a number. */
const sentForms = (text: string) => [JSON.stringify(text), JSON.stringify(text.trim()), `:${text},`, `:${text}}`]

/** The server has accepted this request, and with it every text that it holds. */
export function noteSaved(body: string): void {
  if (edited.size === 0) return
  const taken = body.toLowerCase()
  for (const field of edited) {
    if (!sentForms(field.value.toLowerCase()).some((form) => taken.includes(form))) continue
    before.set(field, field.value)
    edited.delete(field)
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

globalThis.document?.addEventListener('focusin', watchField, true)
globalThis.document?.addEventListener('input', watchField, true)
globalThis.window?.addEventListener('beforeunload', (leaving) => {
  if (wouldLose()) leaving.preventDefault()
})
