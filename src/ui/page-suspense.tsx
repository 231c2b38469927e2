import { Component, type ErrorInfo, type ReactNode } from 'react'
import { errorMessage, isChunkLoadError } from '@/core/errors'
import { onEvent } from '@/core/transport/events'
import { Card } from './card'
import { LoadFailed } from './states'

/** Stands round a page whose code loads lazily. Only code that can't be fetched ends here; any other fault rises. */
export class PageSuspense extends Component<{ children: ReactNode }, { failure?: { error: unknown } }> {
  state: { failure?: { error: unknown } } = {}
  private stopHearing?: () => void

  static getDerivedStateFromError = (error: unknown) => ({ failure: { error } })

  componentDidMount() {
    // The server is back, and the page need not wait for a press.
    this.stopHearing = onEvent('hello', () => this.state.failure && this.setState({ failure: undefined }))
  }

  componentWillUnmount() {
    this.stopHearing?.()
  }

  componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    if (isChunkLoadError(error)) console.error('[PageSuspense] chunk failed to load', error, componentStack)
  }

  render() {
    const { failure } = this.state
    if (!failure) return this.props.children
    if (!isChunkLoadError(failure.error)) throw failure.error
    // After a new version is deployed, only a fresh page knows the names of the new files.
    return (
      <div className="kv-view">
        <Card>
          <LoadFailed error={errorMessage(failure.error)} onRetry={() => location.reload()} />
        </Card>
      </div>
    )
  }
}
