import type { MouseEvent } from 'react'
import { desktopBridge } from '@/core/device/bridge'
import { IS_DESKTOP_SHELL, IS_WINDOWS } from '@/core/device/surface'
import { getLocale, useBaseTranslate, useTranslate } from '@/core/i18n'
import { Slot } from '@/core/registry'
import { LogoMark } from './brand'
import { Button } from './button'
import './window-title-bar.css'

const FRAME = !IS_DESKTOP_SHELL ? 'browser' : IS_WINDOWS ? 'windows' : 'desktop'
const NATIVE_MENUS = [
  ['app', 'common.applicationMenu'],
  ['edit', 'common.editMenu'],
] as const

/** The top of the first-run screens, which stand outside the shell. */
export function WindowTitleBar() {
  const t = useBaseTranslate()
  const product = useTranslate()
  return (
    <header className="kv-window-bar" data-frame={FRAME}>
      <div className="kv-window-bar-start">
        {FRAME === 'windows' && <NativeMenuButtons />}
        {FRAME === 'browser' && [0, 1, 2].map((dot) => <i key={dot} />)}
      </div>
      <div className="kv-window-bar-brand">
        <LogoMark size={20} />
        <b>{product('brand.name')}</b>
        <em>{t('common.titlebarTagline')}</em>
      </div>
      <div className="flex min-w-0 justify-end">
        <Slot name="WorkspaceSwitcher" props={{}} />
      </div>
    </header>
  )
}

function NativeMenuButtons() {
  const t = useBaseTranslate()
  const dropMenu = (menu: 'app' | 'edit') => (event: MouseEvent) => {
    const { left, bottom } = event.currentTarget.getBoundingClientRect()
    desktopBridge()?.window?.showMenu?.({ menu, locale: getLocale(), x: left, y: bottom })
  }
  return NATIVE_MENUS.map(([menu, label]) => (
    <Button key={menu} variant="ghost" size="small" aria-haspopup="menu" onClick={dropMenu(menu)}>
      {t(label)}
    </Button>
  ))
}
