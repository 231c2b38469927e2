import { useState } from 'react'
import { IS_WEB_ONLY } from '@/core/device/surface'
import { lazyPiece } from '@/core/lazy-piece'
import { Slot } from '@/core/registry'
import { useSession } from '@/core/session/session'
import { WaitingPage } from '@/ui/entry-page'
import { clearPendingInvite, isPlatformConsoleUrl, type takeArrival } from './entry/address'
import { AuthGate } from './entry/auth-gate'
import { useDesktopMode } from './entry/desktop-mode'
import { ErrorBoundary } from './error-boundary'
import { MembershipWatcher } from './signed-in/membership-watcher'
import { SignedInApp } from './signed-in/signed-in-app'

const BorrowedSignInPage = lazyPiece(async () => (await import('./entry/sign-in-page')).BorrowedSignInPage)
const LoginLinkScreen = lazyPiece(async () => (await import('./gates/login-link-screen')).LoginLinkScreen)
const WaitlistConfirmedScreen = lazyPiece(async () => (await import('./gates/account-notices')).WaitlistConfirmedScreen)
const SuspendedScreen = lazyPiece(async () => (await import('./gates/account-notices')).SuspendedScreen)
const InviteAcceptScreen = lazyPiece(async () => (await import('./gates/invite-accept-screen')).InviteAcceptScreen)
const WebOnlyRoot = lazyPiece(async () => (await import('./gates/web-only')).WebOnlyRoot)
const NoWorkspaceScreen = lazyPiece(async () => (await import('./gates/no-workspace-screen')).NoWorkspaceScreen)

export type Arrival = ReturnType<typeof takeArrival>

export function AppRoot({ arrival }: { arrival: Arrival }) {
  // Above the boundary: a view that is reset must not replay the link or the invitation that the person came by.
  const [pending, setPending] = useState(arrival)
  return (
    <ErrorBoundary>
      <Gates arrival={pending} onPassed={(gate) => setPending((held) => ({ ...held, [gate]: null }))} />
    </ErrorBoundary>
  )
}

/** Chooses the window's screen: the first gate that applies. */
function Gates({ arrival, onPassed }: { arrival: Arrival; onPassed(gate: keyof Arrival): void }) {
  const { loginLink, inviteToken } = arrival
  const desktop = useDesktopMode()

  const forgetLink = () => onPassed('loginLink')
  function forgetInvite() {
    clearPendingInvite()
    onPassed('inviteToken')
  }

  if (loginLink) return <LoginLinkScreen link={loginLink} onDone={forgetLink} onFailed={forgetLink} />
  if (arrival.waitlist) return <WaitlistConfirmedScreen {...arrival.waitlist} />
  if (arrival.suspended) return <SuspendedScreen {...arrival.suspended} />
  if (isPlatformConsoleUrl())
    return (
      <AuthGate>
        <Slot whole name="AdminApp" props={{}} />
      </AuthGate>
    )
  if (inviteToken) {
    const invitation = <InviteAcceptScreen token={inviteToken} onDone={forgetInvite} />
    return <AuthGate signedOut={invitation}>{invitation}</AuthGate>
  }
  if (desktop.screen === 'loading') return <WaitingPage />
  if (desktop.screen === 'purpose')
    return <Slot whole name="PurposeChooser" props={{ onChosen: desktop.onPurposeChosen }} />
  if (desktop.screen === 'host-console')
    return <Slot whole name="HostConsole" props={{ onOpenWorkbench: desktop.openWorkbench }} />
  if (IS_WEB_ONLY) return <WebOnlyRoot />
  return (
    <AuthGate
      signedOut={desktop.borrowedSignIn ? <BorrowedSignInPage backToConsole={desktop.backToConsole} /> : undefined}
    >
      <MembershipWatcher />
      <Workspace />
    </AuthGate>
  )
}

/** Built anew for every person and company, so that no screen keeps anything of the last. */
function Workspace() {
  const epoch = useSession((session) => session.contextEpoch)
  const hasNoCompany = useSession(({ user, activeCompanyId }) => Boolean(user?.id) && !activeCompanyId)
  return hasNoCompany ? <NoWorkspaceScreen /> : <SignedInApp key={epoch} />
}
