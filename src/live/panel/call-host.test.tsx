import { act, render } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useApp } from '@/core/stores/app'
import { useStatusToast } from '@/core/stores/status-toast'
import type { LiveCallController } from '../call/controller'
import { type LiveCallStoreSession, useLiveCall } from '../call/store'
import { blankSnapshot } from '../session/snapshot'
import { MobileLiveCallOverlay } from './call-host'

test.each([
  ['behind what the person opened', { aside: true, stage: 'call' }],
  ['before they open something else', { aside: false, stage: 'lost' }],
] as const)('on a phone a call that is lost %s says so, and leaves its unsent text in the chat', (id, first) => {
  const snapshot = { ...blankSnapshot(0), phase: 'failed', error: { code: 'reconnect_failed' } }
  const controller = {
    subscribe: () => () => {},
    getSnapshot: () => snapshot,
    typing: { text: 'Half a sen' },
    end: async () => {},
  } as unknown as LiveCallController
  const parties = { conversationId: id, agentId: 'a', agentName: 'Juniper', choice: null, errorCode: null }
  const session: LiveCallStoreSession = { ...parties, ...first, controller }
  useLiveCall.setState({ session })
  render(<MobileLiveCallOverlay />)
  act(() => useLiveCall.setState({ session: { ...session, stage: 'lost', aside: true } }))
  expect(useStatusToast.getState().text).toBeTruthy()
  expect([useLiveCall.getState().session, useApp.getState().composerDrafts[id]?.text]).toEqual([null, 'Half a sen'])
})
