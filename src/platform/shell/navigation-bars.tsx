import { type MouseEvent, useState } from 'react'
import { localizeShortcut } from '@/core/device/shortcuts'
import { BrandLogo, LogoMark } from '@/ui/brand'
import { Button, IconButton } from '@/ui/button'
import { ConsoleDrawer } from '@/ui/console/console-drawer'
import { IconChevronLeft, IconChevronRight, IconMore, IconSearch } from '@/ui/icons'
import { linkBackTo, linkTo, useRouteChange } from '../routing/navigation'
import { type ConsolePage, type ConsoleRoute, navSectionOf } from '../routing/route'
import { formatQuantity } from '../shared/labels'
import {
  ConsoleMobileNavItems,
  ConsoleMoreNavItems,
  ConsoleNavGroups,
  ConsoleNavTable,
  consoleNavLabel,
} from './nav-table'
import { preloadPage } from './pages'

interface BarProps {
  email?: string
  section: ConsolePage
  onSignOut(): void
}

const currentIf = (isCurrent: boolean) => ({ 'aria-current': isCurrent ? ('page' as const) : undefined })

function ConsoleNavItem(props: {
  route: ConsoleRoute
  current: boolean
  label: string
  count?: number
  alert?: number
}) {
  const { route, current, label, count = 0, alert = 0 } = props
  return (
    <a className="kv-nav" {...linkTo(route)} {...currentIf(current)} onPointerEnter={() => preloadPage(route)}>
      {label}
      {alert > 0 && (
        <span className="kv-count">
          {formatQuantity(alert)}
          <span className="kv-sr"> 件待处理</span>
        </span>
      )}
      {count > 0 && <small>{count}</small>}
    </a>
  )
}

export function Sidebar(props: BarProps & { userCount?: number; pending: number; onSearch(): void }) {
  const { email, section, userCount, pending, onSearch, onSignOut } = props
  return (
    <aside className="kv-sidebar" aria-label="后台导航">
      <div className="kv-lockup">
        <LogoMark size={30} />
        <span>
          <b>珂沃运营</b>
          <small>平台管理后台</small>
        </span>
      </div>
      <button type="button" className="kv-search" onClick={onSearch}>
        <IconSearch />
        <span className="kv-cut">搜索或跳转…</span>
        <kbd className="kv-key">{localizeShortcut('⌘K')}</kbd>
      </button>
      {ConsoleNavGroups.map((group) => (
        <nav key={group ?? ''} aria-label={group ?? '导航'}>
          {group && <h2>{group}</h2>}
          {ConsoleNavTable.filter((row) => row.group === group).map(({ route, label }) => (
            <ConsoleNavItem
              key={label}
              route={route}
              label={label}
              current={route.page === section}
              count={route.page === 'users' ? userCount : 0}
              alert={route.page === 'overview' ? pending : 0}
            />
          ))}
        </nav>
      ))}
      <footer>
        <span className="kv-cut" title={email}>
          {email || '—'}
        </span>
        <Button variant="ghost" size="small" onClick={onSignOut}>
          退出
        </Button>
      </footer>
    </aside>
  )
}

export function PhoneHead({ route, onSearch }: { route: ConsoleRoute; onSearch(): void }) {
  const list = navSectionOf(route)
  return (
    <header className="kv-phone-head">
      {route.page === list ? (
        <BrandLogo size={24} />
      ) : (
        <a className="kv-icon-btn" {...linkBackTo({ page: list })}>
          <IconChevronLeft />
          <span className="kv-sr">返回来源列表</span>
        </a>
      )}
      <b>{route.page === 'decomposition' ? '拆解' : (consoleNavLabel(list) ?? '企业')}</b>
      <IconButton label="搜索" onClick={onSearch}>
        <IconSearch />
      </IconButton>
    </header>
  )
}

export function PhoneTabBar({ email, section, onSignOut }: BarProps) {
  const [moreOpen, setMoreOpen] = useState(false)
  const closeMore = () => setMoreOpen(false)
  useRouteChange(closeMore)
  return (
    <nav className="kv-tabbar" aria-label="主导航">
      {ConsoleMobileNavItems.map(({ route, label, mobileLabel, mobileIcon: Icon }) => (
        <a key={label} {...linkTo(route)} {...currentIf(route.page === section)}>
          {Icon && <Icon />}
          {mobileLabel ?? label}
        </a>
      ))}
      <button
        type="button"
        {...currentIf(ConsoleMoreNavItems.some(({ route }) => route.page === section))}
        onClick={() => setMoreOpen(true)}
      >
        <IconMore />
        更多
      </button>
      {moreOpen && (
        <ConsoleDrawer
          title="更多"
          sub={email}
          onClose={closeMore}
          footer={<Button onClick={onSignOut}>退出登录</Button>}
        >
          <div className="kv-flush">
            {ConsoleMoreNavItems.map(({ route, label }) => {
              const { href, onClick } = linkTo(route)
              // Closed before the link is followed, the drawer would take its handler along, and the page would reload.
              function follow(event: MouseEvent) {
                onClick(event)
                closeMore()
              }
              return (
                <a key={label} className="kv-row" href={href} onClick={follow}>
                  <b className="kv-row-main kv-row-title">{label}</b>
                  <IconChevronRight />
                </a>
              )
            })}
          </div>
        </ConsoleDrawer>
      )}
    </nav>
  )
}
