import { type ReactNode, useEffect } from 'react'
import { useSession } from '@/core/session/session'
import { Button } from '@/ui/button'
import { OpsAdminApi } from '../api/ops'
import { useAnswer } from '../shared/hooks'
import { ConsoleShell } from './console-shell'
import { preloadPage } from './pages'
import '../console.css'

/** Only a refusal says that someone is no operator: an outage says that it couldn't be checked. */
export function AdminApp() {
  const email = useSession((session) => session.user?.email)
  const me = useAnswer(OpsAdminApi.me)
  const signOut = () => useSession.getState().clear()
  useEffect(() => preloadPage(), [])

  if (me.status === 403 || me.status === 404) {
    return (
      <ConsoleStatusScreen>
        <h1 className="kv-text-red">无权访问</h1>
        <p>当前登录账号：{email || '未知'}</p>
        <Button onClick={signOut}>退出并切换账号</Button>
      </ConsoleStatusScreen>
    )
  }
  if (me.data)
    return (
      <ConsoleShell email={email} platformProvisioning={me.data.platformProvisioning === true} onSignOut={signOut} />
    )
  if (!me.error)
    return (
      <ConsoleStatusScreen>
        <p role="status">正在检查管理员权限…</p>
      </ConsoleStatusScreen>
    )
  return (
    <ConsoleStatusScreen>
      <h1>暂时无法检查管理员权限</h1>
      <p role="alert">{me.error}</p>
      <Button variant="primary" busy={me.loading} onClick={me.reload}>
        重试
      </Button>
      <Button onClick={signOut}>退出并切换账号</Button>
    </ConsoleStatusScreen>
  )
}

const ConsoleStatusScreen = ({ children }: { children: ReactNode }) => (
  <main className="kovra-shell kv-page kv-console-status">{children}</main>
)
