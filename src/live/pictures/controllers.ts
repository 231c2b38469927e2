import type { LiveConfig } from '@/core/api/live/live-calls'
import { IS_NATIVE_APP } from '@/core/device/surface'
import { stopTracks } from '../audio/microphone'
import { tolerate } from '../failures'
import type { CallPictures } from './call-pictures'
import {
  type CameraWish,
  cameraSupport,
  classifyCameraError,
  classifyScreenError,
  listCameras,
  openCamera,
  readCameraDevice,
  rememberCameraDevice,
  requestDisplayMedia,
  screenShareBridge,
  screenShareSupport,
  trackCameraInfo,
} from './devices'
import { cameraVideoSettings, screenVideoSettings } from './frames'

export type ScreenShareController = NonNullable<ReturnType<typeof createScreenShareController>>
export type CameraController = NonNullable<ReturnType<typeof createCameraController>>

export function createScreenShareController(pictures: CallPictures, config: LiveConfig) {
  const settings = screenVideoSettings(config)
  if (!settings || IS_NATIVE_APP) return null
  const { session } = pictures
  const isChoosing = () => pictures.localOf('screen') === 'choosing'
  const giveUp = (code?: string) => isChoosing() && pictures.switchOff('screen', code)
  const stop = () => pictures.stop('screen')

  const share = (stream: MediaStream) => {
    const [track] = stream.getVideoTracks()
    if (!track || !pictures.isLive || !isChoosing()) {
      stopTracks(stream)
      return giveUp('failed')
    }
    const capturer = pictures.capture('screen', stream, track, settings, stop)
    // What the server said of an earlier share must neither confirm nor end this one.
    session.setScreen({ local: 'starting', server: null, picker: null, preview: stream, notice: null })
    session.pictureControl('screen', true)
    return capturer.start()
  }
  const requestDisplay = () => requestDisplayMedia().then(share, (error) => giveUp(classifyScreenError(error)))

  return {
    async start() {
      if (!pictures.isLive || pictures.localOf('screen') !== 'off') return
      const [support, bridge] = [screenShareSupport(), screenShareBridge()]
      if (support !== 'ok') return pictures.switchOff('screen', support)
      session.setScreen({ local: 'choosing', notice: null, picker: null })
      if (!bridge) return void requestDisplay()
      const picker = await tolerate(() => bridge.sources())
      if (!picker) giveUp('failed')
      else if (isChoosing()) session.setScreen({ picker })
    },
    async choose(sourceId: string) {
      const isChosen = isChoosing() && (await tolerate(() => screenShareBridge()?.choose(sourceId)))
      if (isChosen && isChoosing()) await requestDisplay()
      else giveUp('failed')
    },
    cancelPicker: () => void giveUp(),
    openSettings: () => void tolerate(() => screenShareBridge()?.openSettings()),
    stop,
    dismissNotice: () => session.setScreen({ notice: null }),
  }
}

export function createCameraController(pictures: CallPictures, config: LiveConfig) {
  const settings = cameraVideoSettings(config)
  if (!settings || (IS_NATIVE_APP && config.mobile !== true)) return null
  const { session } = pictures
  const camera = () => session.getSnapshot().camera
  let newestRequest = 0

  function stop(code?: string): void {
    newestRequest++
    pictures.stop('camera', code)
  }

  const open = async (wish: CameraWish): Promise<unknown> => {
    const request = ++newestRequest
    const isWanted = () => request === newestRequest && camera().local !== 'off'
    let stream: MediaStream
    try {
      stream = await openCamera(wish, settings.maxLongSide)
    } catch (error) {
      const code = classifyCameraError(error)
      if (!isWanted()) return
      if (code !== 'no_camera' || !wish.deviceId) return stop(code)
      // A remembered camera that has been unplugged would otherwise be asked for at every start.
      rememberCameraDevice(null)
      return open({})
    }
    const [track] = stream.getVideoTracks()
    if (!track || !pictures.isLive || !isWanted()) {
      stopTracks(stream)
      return isWanted() && stop('failed')
    }
    const capturer = pictures.capture('camera', stream, track, settings, stop)
    const { deviceId, facing } = trackCameraInfo(track)
    const actual = { deviceId: deviceId ?? wish.deviceId ?? null, facing: facing ?? wish.facing ?? null }
    session.setCamera({ ...actual, preview: stream, notice: null })
    if (camera().server !== 'on') session.pictureControl('camera', true)
    capturer.start()
    const devices = await listCameras()
    return isWanted() && session.setCamera({ devices })
  }

  function switchTo(wish: CameraWish): void {
    if (camera().local === 'off') return
    // Phones open no second camera while the first runs.
    pictures.release('camera')
    session.setCamera({ ...wish, preview: null })
    void open(wish)
  }

  return {
    start() {
      if (!pictures.isLive || camera().local !== 'off') return
      const support = cameraSupport()
      if (support !== 'ok') return pictures.switchOff('camera', support)
      session.setCamera({ local: 'starting', server: null, notice: null })
      void open(IS_NATIVE_APP ? { facing: camera().facing ?? 'environment' } : { deviceId: readCameraDevice() })
    },
    stop: () => stop(),
    choose(deviceId: string) {
      if (camera().local === 'off' || deviceId === camera().deviceId) return
      rememberCameraDevice(deviceId)
      switchTo({ deviceId })
    },
    flip: IS_NATIVE_APP ? () => switchTo({ facing: camera().facing === 'user' ? 'environment' : 'user' }) : null,
    dismissNotice: () => session.setCamera({ notice: null }),
  }
}
