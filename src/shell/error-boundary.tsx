import { Component, type ErrorInfo, Fragment, type ReactNode } from 'react'
import { errorMessage } from '@/core/errors'
import { translateBase } from '@/core/i18n'
import { Button } from '@/ui/button'
import { EntryCard, EntryPage } from '@/ui/entry-page'

interface State {
  error: string | null
  resetKey: number
}

/** The last line under a whole window: an apology with a way on, never a white page. */
export class ErrorBoundary extends Component<{ children: ReactNode }, State> {
  state: State = { error: null, resetKey: 0 }

  static getDerivedStateFromError = (error: unknown) => ({ error: errorMessage(error) || String(error) })

  componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    console.error('[ErrorBoundary] caught', error, componentStack)
  }

  render() {
    const { error, resetKey } = this.state
    if (error === null) return <Fragment key={resetKey}>{this.props.children}</Fragment>
    return (
      <EntryPage>
        <EntryCard title={translateBase('errorBoundary.somethingCracked')}>
          <p>{translateBase('errorBoundary.fallbackBody')}</p>
          <p className="kv-note kv-entry-fault" role="alert">
            {error}
          </p>
          <Button variant="primary" size="wide" onClick={() => this.setState({ error: null, resetKey: resetKey + 1 })}>
            {translateBase('errorBoundary.resetView')}
          </Button>
          <Button size="wide" onClick={() => location.reload()}>
            {translateBase('errorBoundary.reload')}
          </Button>
        </EntryCard>
      </EntryPage>
    )
  }
}
