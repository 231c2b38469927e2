import { Component, type ErrorInfo, type ReactNode } from 'react'
import { errorMessage } from '@/core/errors'
import { translate, translateBase } from '@/core/i18n'
import { Button } from '@/ui/button'
import { IconWarning } from '@/ui/icons'
import { PageSuspense } from '@/ui/page-suspense'
import { EmptyState } from '@/ui/states'

interface Props {
  name: string
  /** The way out of a sheet, whose own back button is gone with its content. */
  onBack?(): void
  children: ReactNode
}

/** A view that fails takes neither the tab bar nor any other view with it. */
export class ViewBoundary extends Component<Props, { message: string | null }> {
  state: { message: string | null } = { message: null }

  static getDerivedStateFromError = (error: unknown) => ({ message: errorMessage(error) })

  componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    console.error(`[ViewBoundary] "${this.props.name}" crashed:`, error, componentStack)
  }

  render() {
    const { name, onBack, children } = this.props
    const { message } = this.state
    if (message === null) return <PageSuspense>{children}</PageSuspense>
    return (
      <EmptyState
        className="kv-failed self-center"
        icon={<IconWarning />}
        hint={message || translateBase('viewBoundary.fallbackMsg')}
        action={
          <>
            {onBack && <Button onClick={onBack}>{translate('common.back')}</Button>}
            <Button variant="primary" onClick={() => this.setState({ message: null })}>
              {translateBase('viewBoundary.tryAgain')}
            </Button>
          </>
        }
      >
        <p role="alert">{translateBase('viewBoundary.hitASnag', { name })}</p>
      </EmptyState>
    )
  }
}
