import type { App } from './app'

export interface Filling {
  hook: object
  value: unknown
}

/** How a feature reaches those above it: it declares a hook, and they list `hook.with(…)` among their `hooks`. */
export class Hook<Value> {
  with(value: Value): Filling {
    return { hook: this, value }
  }

  /** All that was given, in the order of the features. */
  of({ hooks }: App): Value[] {
    return hooks.filter(({ hook }) => hook === this).map(({ value }) => value as Value)
  }

  /** Calls each function that was given. They run in the caller's write, so one that throws refuses it. */
  run<Args extends [App, ...unknown[]], Result>(
    this: Hook<(...args: Args) => Result>,
    ...args: NoInfer<Args>
  ): Result[] {
    return this.of(args[0]).map((listener) => listener(...args))
  }
}
