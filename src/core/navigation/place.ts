import { useState } from 'react'
import { isTextField } from '../device/editable'
import { onContextChange, rememberContext } from '../session/session'
import { useApp } from '../stores/app'
import { useKovraNav } from './nav'

/** What one visit to a page was showing. Back leads to the same visit; whoever opens the page anew makes a new one. */
export type Place = Map<string, unknown>

let places = new WeakMap<object, Place>()

// The page that everybody starts on has one record for all.
onContextChange(() => {
  places = new WeakMap()
})

/** `visit` is the page's record in the history. */
export function placeOf(visit: object): Place {
  const place = places.get(visit) ?? new Map()
  places.set(visit, place)
  return place
}

/** A state that Back finds as it was left. `name` tells it from the others on its page. */
export function usePlaceState<Value>(name: string, initial: Value) {
  const [place] = useState(() => placeOf(useKovraNav.getState().page))
  const [value, setValue] = useState(() => (place.has(name) ? (place.get(name) as Value) : initial))
  function change(next: Value) {
    place.set(name, next)
    setValue(next)
  }
  return [value, change] as const
}

function whatIsOpen() {
  const { view, selectedConversationId, openDocumentId, openBoardId } = useApp.getState()
  return [useKovraNav.getState().page, view, selectedConversationId, openDocumentId, openBoardId]
}

/** The dialog that the person is in, with all its fields, or the text field. */
function whatIsFilledIn(): Element | null {
  const focused = globalThis.document?.activeElement
  if (!focused) return null
  return focused.closest('[role="dialog"]') ?? (isTextField(focused) ? focused : null)
}

/**
 * Take it at a press whose answer opens something. It returns a test of whether the person has neither opened anything
 * else since nor gone to write somewhere else: what opens then would take the rest of their sentence.
 */
export function rememberPlace(): () => boolean {
  const isSameContext = rememberContext()
  const [opened, filledIn] = [whatIsOpen(), whatIsFilledIn()]
  return () =>
    isSameContext() &&
    whatIsOpen().every((each, index) => each === opened[index]) &&
    [null, filledIn].includes(whatIsFilledIn())
}

/** Opens what a request answers, if the person is still there. A failure passes through. */
export async function openWhenAnswered<Answer>(
  request: () => Promise<Answer>,
  open: (answer: Answer) => unknown,
): Promise<void> {
  const isSamePlace = rememberPlace()
  const answer = await request()
  if (isSamePlace()) await open(answer)
}
