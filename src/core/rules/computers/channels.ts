// What browser and work computer agree on for every direct channel.

export type ChannelKind = 'files' | 'terminal' | 't3code' | 'rfb'

export const MUX_PREFIX = 'kovra-mux:'
export const MUX_HANDSHAKE_TIMEOUT_MS = 3000

/** The label of a further channel on a connection that already stands. */
export const muxLabel = (kind: ChannelKind, sessionId: string) => `${MUX_PREFIX}${kind}:${sessionId}`

/** The largest message that every peer carries. */
export const P2P_CHUNK_BYTES = 16 * 1024
/** A sender pauses while more than this waits to be sent, and goes on at the low mark. */
export const P2P_BUFFERED_LIMIT = 1024 * 1024
export const P2P_BUFFERED_LOW_MARK = 256 * 1024
