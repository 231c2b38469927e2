// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest'
import { ws } from '@/core/transport/socket'
import { startPresence } from './presence'

test('presence is repeated while in front, said once when idle, and said again when it could not be sent', () => {
  vi.useFakeTimers({ now: 0 })
  onTestFinished(() => void vi.useRealTimers())
  vi.spyOn(document, 'hasFocus').mockReturnValue(true)
  const said: string[] = []
  vi.spyOn(ws, 'send').mockImplementation((frame) => {
    const open = Date.now() > 0
    if (open && frame.type === 'presence') said.push(`${Date.now() / 1000} ${frame.foreground}`)
    return open
  })
  onTestFinished(startPresence())
  vi.advanceTimersByTime(205_000)
  window.dispatchEvent(new KeyboardEvent('keydown'))
  expect(said).toEqual(['10 true', '40 true', '70 true', '100 true', '120 false', '205 true'])
})
