// Between a work computer's runtime and the local server. No screen speaks this.

export interface RuntimePairing {
  code: string
  name: string
  os: 'darwin' | 'linux' | 'win32'
  /** A service starts the runtime again when it ends. */
  supervised: boolean
  /** The default engine, where it isn't the runtime's own. */
  engine?: string
}

/** Answered once, at the pairing; each later report shows it. */
export interface RuntimeKey {
  computerId: string
  key: string
}
