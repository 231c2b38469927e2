export const MEMORY_KINDS = ['observation', 'preference', 'fact', 'decision', 'note'] as const
export const MEMORY_EDIT_LIMIT = 20_000

export const fitsPreview = (text: string) => text.length <= 280 && text.split('\n').length <= 4

export function markdownTitleAndPreview(markdown: string): { title: string | null; preview: string } {
  const text = markdown.trim()
  const heading = /^#{1,6}[^\S\n]+(.+)\n?/.exec(text)
  const preview = text
    .slice(heading?.[0].length)
    .replace(/```[\s\S]*?(?:```|$)/g, ' ')
    .replace(/\[([^[\]]*)\]\([^()]*\)/g, '$1')
    .replace(/^[^\S\n]*(?:#{1,6}|[>*+-]|\d+\.)(?=\s)/gm, '')
    .replace(/[*`]+|~~/g, '')
    .replace(/\s+/g, ' ')
    .trim()
  return { title: heading?.[1]?.replace(/[*`]+/g, '').trim() || null, preview }
}
