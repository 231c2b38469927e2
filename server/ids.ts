import { createHash, randomBytes } from 'node:crypto'

/** The prefix brings its own separator: texts are scanned for "doc_…", "card-…" and the like. */
export const newId = (prefix: string) => prefix + randomBytes(8).toString('hex')

export const newSecret = () => randomBytes(24).toString('base64url')

/** Tokens, codes and credentials are stored only as this. */
export const hashOf = (secret: string) => createHash('sha256').update(secret).digest('hex')

export const pairId = (...parts: string[]) => parts.join(':')
