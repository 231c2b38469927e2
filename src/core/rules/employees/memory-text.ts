export const MEMORY_KINDS = ['observation', 'preference', 'fact', 'decision', 'note'] as const
export const MEMORY_EDIT_LIMIT = 20_000

export const fitsPreview = (text: string) => text.length <= 280 && text.split('\n').length <= 4
