// The first press of the camera or the screen button explains what the employee will see, instead of starting.
import { readStored, writeStored } from '@/core/storage'

export const CAMERA_INTRO_KEY = 'kovra.live.cameraIntroSeen'
export const SCREEN_INTRO_KEY = 'kovra.live.screenIntroSeen'

type IntroKey = typeof CAMERA_INTRO_KEY | typeof SCREEN_INTRO_KEY

export const wasIntroSeen = (key: IntroKey) => readStored(key) === '1'
export const markIntroSeen = (key: IntroKey) => writeStored(key, '1')
