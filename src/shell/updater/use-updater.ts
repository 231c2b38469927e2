import { useEffect, useState } from 'react'
import {
  type AppInfo,
  bridgeErrorMessage,
  desktopBridge,
  type ReleaseInfo,
  type UpdateStatus,
} from '@/core/device/bridge'

interface UpdaterState {
  ready: boolean
  appInfo: AppInfo | null
  status: UpdateStatus
  releaseInfo: ReleaseInfo | null
}

const START: UpdaterState = { ready: false, appInfo: null, status: { status: 'idle' }, releaseInfo: null }
const WITHOUT_BRIDGE: UpdaterState = {
  ...START,
  ready: true,
  status: { status: 'unsupported', detail: 'browser mode' },
}

const failed = (error: unknown): UpdateStatus => ({ status: 'error', detail: bridgeErrorMessage(error) })

/** Mirrors the desktop app's updater, which does all the work. */
export function useUpdater() {
  const update = desktopBridge()?.update
  const [state, setState] = useState(update ? START : WITHOUT_BRIDGE)

  useEffect(() => {
    if (!update) return
    let gone = false
    let reported = false
    const apply = (change: Partial<UpdaterState>) => gone || setState((held) => ({ ...held, ...change }))

    async function readRelease() {
      const releaseInfo = await update?.getInfo?.()
      if (releaseInfo) apply({ releaseInfo })
    }
    async function start() {
      const appInfo = await update?.getAppInfo?.()
      // A report that overtook this answer is the newer word.
      if (appInfo) apply(reported ? { appInfo } : { appInfo, status: appInfo.autoUpdateStatus })
      await readRelease()
    }
    start()
      .catch((error) => apply({ status: failed(error) }))
      .finally(() => apply({ ready: true }))

    const stop = update.onStatus?.((status) => {
      reported = true
      apply({ status })
      // The update stays on offer without its notes.
      if (status.status === 'update-available' || status.status === 'update-downloaded') readRelease().catch(() => {})
    })
    return () => {
      gone = true
      stop?.()
    }
  }, [update])

  const action = (name: 'check' | 'download' | 'install') => async () => {
    try {
      await update?.[name]?.()
    } catch (error) {
      setState((held) => ({ ...held, status: failed(error) }))
    }
  }
  return { ...state, check: action('check'), download: action('download'), install: action('install') }
}
