import { useEffect, useState } from 'react'
import { onMenuCommand } from '@/core/device/bridge'
import { OPEN_UPDATER_EVENT } from '@/core/device/window-events'
import { UpdateBanner } from './update-banner'
import { UpdaterDialog } from './updater-dialog'
import './updater.css'

/** The banner and its dialog, which the application menu and other screens can open too. */
export function Updater() {
  const [open, setOpen] = useState(false)
  useEffect(() => onMenuCommand((command) => command === 'check-update' && setOpen(true)), [])
  useEffect(() => {
    const show = () => setOpen(true)
    window.addEventListener(OPEN_UPDATER_EVENT, show)
    return () => window.removeEventListener(OPEN_UPDATER_EVENT, show)
  }, [])
  return (
    <>
      <UpdateBanner onOpen={() => setOpen(true)} />
      <UpdaterDialog open={open} onClose={() => setOpen(false)} />
    </>
  )
}
