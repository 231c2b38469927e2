import type { App } from './app'

/** What a feature holds outside the store, made at first use. One for each server, since tests run many in a process. */
export function inMemory<Value>(create: () => Value): (app: App) => Value {
  const values = new WeakMap<App['store'], Value>()
  return ({ store }) => {
    const value = values.get(store) ?? create()
    values.set(store, value)
    return value
  }
}
