import { type MouseEvent, useState } from 'react'
import type { ViewTarget } from '@/core/api/computers/desktops'
import { IS_COARSE_POINTER } from '@/core/device/screen'
import { useTranslate } from '@/core/i18n'
import { Button } from '@/ui/button'
import { IconCheck, IconChevronDown, IconRefresh } from '@/ui/icons'
import { type ContextMenuItem, MenuItemButton } from '@/ui/layers/menu-item'
import { Popover, preloadPopover } from '@/ui/layers/popover'
import { findTargetedApp, targetOf } from '../app-view-rules'
import type { DesktopSessionHandle, WithSession } from '../use-desktop-session'
import { PictureButton } from './picture-button'

const maySwitch = ({ access, someoneElse }: DesktopSessionHandle) => access !== 'view' && !someoneElse

export function ViewTargetPicker({ session }: WithSession) {
  const t = useTranslate()
  const [open, setOpen] = useState<{ anchor: HTMLElement; byPointer: boolean } | null>(null)
  const { viewTarget, remoteApps, lockedAppId, appsBusy, appCapabilities, fitAppViewport } = session
  if (!session.appsEnabled || !appCapabilities.singleApp) return null

  const shown = viewTarget.kind === 'app' ? findTargetedApp(remoteApps, viewTarget) : undefined
  function label() {
    if (appsBusy) return t('desktop.viewTargetSwitching')
    if (lockedAppId) return t('desktop.viewTargetLocked', { name: shown?.name ?? lockedAppId })
    return viewTarget.kind === 'app' ? (shown?.name ?? viewTarget.appId) : t('desktop.viewTargetFull')
  }

  const close = () => setOpen(null)
  const refresh = () => void session.refreshApps(true)
  function toggle({ currentTarget, detail }: MouseEvent<HTMLElement>) {
    setOpen(open ? null : { anchor: currentTarget, byPointer: detail > 0 })
    if (!open) refresh()
  }

  const disabled = appsBusy || !maySwitch(session)
  const choice = (item: ContextMenuItem, target: ViewTarget, isShown: boolean) => (
    <MenuItemButton
      key={JSON.stringify(target)}
      role="menuitemradio"
      aria-checked={isShown}
      item={{ ...item, disabled, icon: isShown && <IconCheck /> }}
      onClick={() => {
        close()
        void session.selectTarget(target)
      }}
    />
  )

  return (
    <>
      <PictureButton
        className="kv-remote-target"
        aria-label={t('desktop.viewTargetLabel')}
        aria-haspopup="menu"
        aria-expanded={open !== null}
        data-on={viewTarget.kind === 'app' || lockedAppId ? true : undefined}
        disabled={appsBusy}
        onPointerEnter={preloadPopover}
        onClick={toggle}
      >
        <span className="kv-cut">{label()}</span>
        <IconChevronDown />
      </PictureButton>
      {open && (
        <Popover
          role="menu"
          label={t('desktop.viewTargetLabel')}
          className="kv-menu kv-remote-targets"
          anchor={open.anchor}
          placement="bottom-end"
          // It must not take a phone's keyboard away. Elsewhere Escape would go to the remote computer.
          keepFocus={IS_COARSE_POINTER && open.byPointer}
          onClose={close}
        >
          {!lockedAppId &&
            choice({ label: t('desktop.viewTargetFull') }, { kind: 'desktop' }, viewTarget.kind === 'desktop')}
          <hr />
          {remoteApps.length === 0 && <p className="kv-hint">{t('desktop.viewTargetEmpty')}</p>}
          <div>
            {remoteApps.map((app) => {
              const hint = app.category === 'ai' ? t('desktop.viewTargetAiBadge') : undefined
              return choice({ label: app.name, hint }, targetOf(app), app === shown)
            })}
          </div>
          <hr />
          {appCapabilities.dynamicResize && (
            <MenuItemButton
              role="menuitemcheckbox"
              aria-checked={fitAppViewport}
              item={{ label: t('desktop.viewTargetFitScreen'), hint: fitAppViewport ? 'ON' : 'OFF', disabled }}
              onClick={session.toggleFitAppViewport}
            />
          )}
          <MenuItemButton
            item={{ label: t('desktop.viewTargetRefresh'), icon: <IconRefresh />, disabled: appsBusy }}
            onClick={refresh}
          />
        </Popover>
      )}
    </>
  )
}

export function SingleAppBanner({ session }: WithSession) {
  const t = useTranslate()
  const { singleAppBanner: banner, mode, connecting, lockedAppId, selectTarget } = session
  if (!banner || !mode || connecting) return null
  const isMinimized = banner.kind === 'minimized'
  const name = banner.appName
  return (
    <div role="status" className="kv-remote-cover">
      <b>{isMinimized ? t('desktop.appMinimizedTitle', { name }) : t('desktop.appClosedTitle', { name })}</b>
      <p>{t(isMinimized ? 'desktop.appMinimizedBody' : 'desktop.appClosedBody')}</p>
      <div className="kv-actions">
        {isMinimized && maySwitch(session) ? (
          <Button variant="primary" onClick={() => selectTarget(targetOf(banner))}>
            {t('desktop.appWake')}
          </Button>
        ) : (
          <Button onClick={() => session.refreshApps(true)}>{t('desktop.appRecheck')}</Button>
        )}
        {!lockedAppId && maySwitch(session) && (
          <Button onClick={() => selectTarget({ kind: 'desktop' })}>{t('desktop.appBackToDesktop')}</Button>
        )}
      </div>
    </div>
  )
}
