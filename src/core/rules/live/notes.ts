// The limits of an interview's notes. Lengths count code points.
export const MAX_NOTES_PER_KIND = 40
export const MAX_NOTE_CHARS = 300
export const MAX_OWNER_CHARS = 40
export const MAX_TOPIC_CHARS = 80
export const DEFAULT_PACK_ID = 'general'

export const NOTE_KINDS = ['rules', 'exceptions', 'open'] as const

export const noteFieldLimit = (field: string) => (field === 'owner' ? MAX_OWNER_CHARS : MAX_NOTE_CHARS)

export const collapseSpaces = (text: string) => text.replace(/\s+/g, ' ').trim()
