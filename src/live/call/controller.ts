import type { NativeAudioBridge } from '../native/bridge'
import type { CallPictures } from '../pictures/call-pictures'
import { createCameraController, createScreenShareController } from '../pictures/controllers'
import { type CallAttempt, closeInputs } from './attempt'

export type AudioRouteController = Pick<NativeAudioBridge, 'getSnapshot' | 'subscribe' | 'setRoute'>

/** All that the screens of a running call may see and do. */
export type LiveCallController = ReturnType<typeof createCallController>

export function createCallController(attempt: CallAttempt, pictures: CallPictures) {
  const { session } = pictures
  const { getSnapshot, subscribe, sendText, sendAgain, scene, answerHandoff, keepCall, stillHere } = session
  return {
    getSnapshot,
    subscribe,
    sendText,
    sendAgain,
    scene,
    answerHandoff,
    keepCall,
    stillHere,
    screen: createScreenShareController(pictures, attempt.config),
    camera: createCameraController(pictures, attempt.config),
    audioRoute: attempt.nativeAudio as AudioRouteController | undefined,
    /** What the person is typing. Its field goes when they open something else, and comes back with the panel. */
    typing: { text: '' },

    setMuted(muted: boolean): void {
      attempt.capture?.setMuted(muted)
      session.setMuted(muted)
    },

    /** The microphone closes with the press, not with the server's answer. */
    end(): Promise<void> {
      closeInputs(attempt)
      return session.end()
    },
  }
}
