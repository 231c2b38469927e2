// For tests: a peer connection and its channels, whose other end the test plays.

export class FakeChannel extends EventTarget {
  readyState = 'open'
  bufferedAmount = 0
  readonly sent: (string | Uint8Array)[] = []

  send(message: string | Uint8Array) {
    this.sent.push(message)
  }

  close() {
    this.readyState = 'closed'
  }

  say(message: Uint8Array | object) {
    const data = message instanceof Uint8Array ? message.slice().buffer : JSON.stringify(message)
    this.dispatchEvent(new MessageEvent('message', { data }))
  }

  hangUp() {
    this.close()
    this.dispatchEvent(new Event('close'))
  }
}

export class FakePeer extends EventTarget {
  connectionState = 'connected'
  readonly channels: FakeChannel[] = []

  get real() {
    return this as unknown as RTCPeerConnection
  }

  createDataChannel() {
    const channel = new FakeChannel()
    this.channels.push(channel)
    return channel as FakeChannel & RTCDataChannel
  }

  async getStats() {
    return new Map()
  }

  close() {
    this.connectionState = 'closed'
  }
}
