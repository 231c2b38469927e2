import { useState } from 'react'
import { onContextChange } from '../session/session'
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
