import { act, render } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useApp } from '@/core/stores/app'
import { useStatusToast } from '@/core/stores/status-toast'
import type { LiveCallController } from '../call/controller'
import { type LiveCallStoreSession, useLiveCall } from '../call/store'
import { MobileLiveCallOverlay } from './call-host'

test('a call that is lost behind what a phone’s person opened says so, and leaves its unsent text in the chat', () => {
  const snapshot = { captions: [], error: { code: 'reconnect_failed' } }
  const controller = {
    subscribe: () => () => {},
    getSnapshot: () => snapshot,
    typing: { text: 'Half a sen' },
    end: async () => {},
  } as unknown as LiveCallController
  const parties = { conversationId: 'c', agentId: 'a', agentName: 'Juniper', choice: null, errorCode: null }
  const session: LiveCallStoreSession = { ...parties, stage: 'call', controller, aside: true }
  useLiveCall.setState({ session })
  render(<MobileLiveCallOverlay />)
  act(() => useLiveCall.setState({ session: { ...session, stage: 'lost' } }))
  expect(useStatusToast.getState().text).toBeTruthy()
  expect([useLiveCall.getState().session, useApp.getState().composerDrafts.c?.text]).toEqual([null, 'Half a sen'])
})
