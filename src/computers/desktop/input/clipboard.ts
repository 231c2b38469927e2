// Text crosses inside the RFB session. Pictures go through the server, one at a time.
import { extendedApi } from '@/core/api/extended'
import { writeClipboardText } from '@/core/device/clipboard'
import { saveBlob } from '@/core/device/links'
import { translate } from '@/core/i18n'
import { wait } from '@/core/wait'
import { imageBlobToPng } from '@/ui/image-viewer/image-actions'
import type { SessionState, SharedState } from '../session-state'
import { PASTE_DELAY_MS, pasteText, sendPasteShortcut } from './keys'
import type { ClipboardHandlers } from './remote-keyboard'

/** A copy that brings no text within this time may have been a picture. */
const AUTO_PULL_MS = 350

const toPngBlob = async (image: Blob) => (image.type === 'image/png' ? image : imageBlobToPng(image))

async function copyImage(png: Blob): Promise<boolean> {
  try {
    await navigator.clipboard.write([new ClipboardItem({ 'image/png': png })])
    return true
  } catch {
    return false
  }
}

export class RemoteClipboard implements ClipboardHandlers {
  private pullTimer: ReturnType<typeof setTimeout> | undefined
  private isTransferring = false

  constructor(private readonly state: SharedState) {}

  cancel(): void {
    clearTimeout(this.pullTimer)
    this.state.set({ clipboardTransfer: null })
  }

  receiveText(text: string): void {
    clearTimeout(this.pullTimer)
    writeClipboardText(text).then(
      () => this.state.notify(translate('desktop.copied')),
      () => {},
    )
  }

  /** For a touch screen, which has no paste shortcut. */
  pasteClipboard = async (): Promise<void> => {
    const { state } = this
    const client = state.controlled
    if (!client) return
    const text = await navigator.clipboard?.readText?.().catch(() => '')
    if (text) pasteText(client, text, state.now.os)
    else state.notify(translate('desktop.pasteDenied'))
  }

  scheduleClipboardPull(kind: 'explicit' | 'auto'): void {
    const { state } = this
    clearTimeout(this.pullTimer)
    if (kind === 'explicit')
      this.pullClipboardImageFromRemote(false).catch((error) => state.fail('pull clipboard image', error))
    else
      this.pullTimer = setTimeout(() => {
        if (state.controlled) this.pullClipboardImageFromRemote(true).catch(() => {})
      }, AUTO_PULL_MS)
  }

  pasteImageToRemote(image: Blob): Promise<void> {
    const { state } = this
    const { client, place } = state
    return this.transfer('uploading', async () =>
      client?.keys.paste(async (keys) => {
        state.set({ error: null })
        await extendedApi.desktopWriteClipboardImage(place.computerId, await toPngBlob(image), place.agentId)
        await wait(PASTE_DELAY_MS)
        if (state.controlled !== client) return
        sendPasteShortcut(keys, state.now.os)
        state.notify(translate('desktop.pastedImage'))
      }),
    ).catch((error) => state.fail('paste image', error))
  }

  private pullClipboardImageFromRemote(silent: boolean): Promise<void> {
    const { state } = this
    return this.transfer(silent ? null : 'downloading', async () => {
      const png = await extendedApi.desktopReadClipboardImage(state.place.computerId, state.place.agentId)
      if (png && (await copyImage(png))) return state.notify(translate('desktop.copiedImage'))
      if (silent) return
      if (png) saveBlob(png, `desktop-clipboard-${Date.now()}.png`)
      state.notify(translate(png ? 'desktop.downloadedImage' : 'desktop.clipboardImageEmpty'))
    })
  }

  /** One that isn't `shown` says nothing, not even that it had to give way. */
  private async transfer(shown: SessionState['clipboardTransfer'], run: () => Promise<void>): Promise<void> {
    const { state } = this
    if (this.isTransferring) return shown ? state.notify(translate('desktop.clipboardImageBusy')) : undefined
    this.isTransferring = true
    state.set({ clipboardTransfer: shown })
    try {
      await run()
    } finally {
      this.isTransferring = false
      state.set({ clipboardTransfer: null })
    }
  }
}
