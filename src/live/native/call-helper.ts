import type { CallNotice, LiveCallEvents, LiveCallPlugin } from '@/core/device/call-plugin'
import { invoke, tolerate } from '../failures'
import { Subscriptions } from './plugin'

/** Keeps a call on the page's own audio alive while the phone app is in the background. */
export class NativeCallHelper {
  private stage: 'idle' | 'started' | 'ended' = 'idle'
  private readonly subscriptions: Subscriptions

  constructor(
    private readonly plugin: LiveCallPlugin,
    private readonly onEvent: (event: LiveCallEvents['audioSession']) => void,
  ) {
    this.subscriptions = new Subscriptions(plugin)
  }

  connected(notice: CallNotice): void {
    if (this.stage !== 'idle') return
    this.stage = 'started'
    void tolerate(() => this.subscriptions.add('audioSession', this.onEvent), '[live] native call events unavailable')
    invoke(() => this.plugin.start(notice)).then(
      () => this.onEvent({ kind: 'started' }),
      (error) => {
        console.warn('[live] native call helper did not start', error)
        this.onEvent({ kind: 'start-failed' })
      },
    )
  }

  ended(): void {
    if (this.stage === 'started') void tolerate(() => this.plugin.stop(), '[live] native call helper did not stop')
    this.stage = 'ended'
    this.subscriptions.removeAll()
  }
}
