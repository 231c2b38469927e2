// As much of the package as `rfb-client.ts` uses. Names with an underscore are its insides.
declare module '@novnc/novnc' {
  export default class RFB extends EventTarget {
    constructor(host: HTMLElement, transport: string | object, options: { shared: boolean })
    viewOnly: boolean
    focusOnClick: boolean
    resizeSession: boolean
    scaleViewport: boolean
    clipViewport: boolean
    dragViewport: boolean
    qualityLevel: number
    compressionLevel: number
    background: string
    disconnect(): void
    sendKey(keysym: number, name: string | null, down?: boolean): void
    clipboardPasteFrom(text: string): void
    protected _screen: HTMLElement
    protected _canvas: HTMLCanvasElement
    protected _cursor: { _canvas: HTMLCanvasElement }
    protected _gestures: { attach(target: HTMLElement): void; detach(): void }
    protected _display: { scale: number }
    protected _screenSize(): { w: number; h: number }
    protected _sendMouse(x: number, y: number, mask: number): void
  }
}

declare module '@novnc/keyboard' {
  export default class Keyboard {
    constructor(target: HTMLElement)
    onkeyevent: (keysym: number, name: string, down: boolean) => void
    grab(): void
    ungrab(): void
    _allKeysUp(): void
  }
}
