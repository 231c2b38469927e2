import { AppRoot } from './app-root'
import { takeArrival } from './entry/address'
import { ErrorBoundary } from './error-boundary'

const arrival = takeArrival()

export const WindowRoot = () => (
  <ErrorBoundary>
    <AppRoot arrival={arrival} />
  </ErrorBoundary>
)
