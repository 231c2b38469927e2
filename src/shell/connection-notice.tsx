import { useEffect, useState } from 'react'
import { useTranslate } from '@/core/i18n'
import { useConnection } from '@/core/transport/socket'
import { Badge } from '@/ui/badge'
import './connection-notice.css'

/** Most losses heal sooner than this, and are nothing to tell. */
const BLINK_MS = 2000

export function ConnectionNotice() {
  const t = useTranslate()
  const lost = useConnection((connection) => connection.lost)
  const [lasting, setLasting] = useState(false)
  useEffect(() => {
    if (!lost) return setLasting(false)
    const timer = setTimeout(() => setLasting(true), BLINK_MS)
    return () => clearTimeout(timer)
  }, [lost])

  // The empty region stays, since screen readers miss one that arrives together with its text.
  return (
    <div role="status" className="kv-connection">
      {lasting && (
        <Badge tone="amber" dot>
          <span className="kv-cut">{t('desktop.reconnecting')}</span>
        </Badge>
      )}
    </div>
  )
}
