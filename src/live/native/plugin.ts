import { phonePlugin } from '@/core/device/bridge'
import type { LiveCallEvents, LiveCallPlugin } from '@/core/device/call-plugin'
import { IS_MOBILE_APP } from '@/core/device/surface'
import { fieldsOf } from '@/core/rules/values'
import { invoke, tolerate } from '../failures'

export const liveCallPlugin = (IS_MOBILE_APP && phonePlugin('LiveCall')) || null

export const isUnimplementedError = (error: unknown) => fieldsOf(error).code === 'UNIMPLEMENTED'

/** Subscribing takes a while. A subscription that arrives after `removeAll` is removed at once. */
export class Subscriptions {
  private readonly handles: Promise<{ remove(): unknown }>[] = []

  constructor(private readonly plugin: LiveCallPlugin) {}

  add<Name extends keyof LiveCallEvents>(name: Name, listener: (event: LiveCallEvents[Name]) => void) {
    const handle = invoke(() => this.plugin.addListener(name, listener))
    this.handles.push(handle)
    return handle
  }

  removeAll(): void {
    for (const handle of this.handles.splice(0)) void tolerate(async () => (await handle).remove())
  }
}
