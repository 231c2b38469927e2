export interface TranscriptTurn {
  role: 'user' | 'assistant' | 'other'
  heading: string
  body: string
}

function roleOf(heading: string): TranscriptTurn['role'] {
  if (/^(user|人类$)/i.test(heading)) return 'user'
  return /^(assistant|grok|claude)/i.test(heading) ? 'assistant' : 'other'
}

export function parseSessionLog(log: string): TranscriptTurn[] {
  const turns: { heading: string; lines: string[] }[] = []
  for (const line of log.trim() ? log.trim().split('\n') : []) {
    const heading = /^##\s+(\S.*)$/.exec(line.trim())?.[1]
    if (heading || turns.length === 0) turns.push({ heading: heading ?? '', lines: [] })
    if (!heading) turns.at(-1)?.lines.push(line)
  }
  return turns.map(({ heading, lines }) => ({ role: roleOf(heading), heading, body: lines.join('\n').trim() }))
}

// biome-ignore lint/suspicious/noControlCharactersInRegex: it looks for control sequences
const PLACES_ITS_OWN_TEXT = /\x1b\[(\?1049h|\d+;\d+H)/

export const prepareTranscriptAnsi = (output: string | null | undefined) =>
  output && PLACES_ITS_OWN_TEXT.test(output) ? output : (output ?? '').replace(/\r?\n/g, '\r\n')
