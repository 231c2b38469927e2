import { useEffect, useRef } from 'react'
import { holdPage } from '@/core/device/unsaved'
import { confirmDialog } from '@/ui/console/confirm'
import { blockConsoleNavigation } from './navigation'

/** Asks before unsaved edits are left, and lets nobody leave while `busy`. Call what it returns before leaving after a save. */
export function useUnsavedChangesGuard(dirty: boolean, busy: boolean, message: string): () => void {
  const released = useRef(false)
  useEffect(() => {
    if (!dirty && !busy) return
    const question = { title: '放弃未保存的改动？', body: message, okText: '放弃并离开', focusCancel: true }
    const unblock = blockConsoleNavigation(async () => released.current || (!busy && confirmDialog(question)))
    const release = holdPage(() => !released.current)
    return () => {
      unblock()
      release()
    }
  }, [dirty, busy, message])
  return () => {
    released.current = true
  }
}
