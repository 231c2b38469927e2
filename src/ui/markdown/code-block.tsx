import { useEffect, useRef, useState } from 'react'
import { useTranslate } from '@/core/i18n'
import { useCopy } from '../use-copy'
import { useHighlighter } from './highlighter'
import { SideScroller } from './side-scroller'

const COPIED_MS = 1400
const LONGEST_LABEL = 40
/** Longer code is coloured when it comes into sight: fifty blocks at once would hold up the page. */
const SHORT_CODE = 300

function useSeen(waits: boolean) {
  const ref = useRef<HTMLDivElement>(null)
  const [seen, setSeen] = useState(false)
  useEffect(() => {
    if (!waits || seen || !ref.current) return
    const watcher = new IntersectionObserver((sightings) => setSeen(sightings.some((each) => each.isIntersecting)))
    watcher.observe(ref.current)
    return () => watcher.disconnect()
  }, [waits, seen])
  return { ref, seen: seen || !waits }
}

function CopyButton({ text }: { text: string }) {
  const t = useTranslate()
  const { copied, copy } = useCopy(text, COPIED_MS)
  return (
    <button type="button" onClick={copy}>
      {t(copied ? 'message.codeCopied' : 'message.codeCopy')}
    </button>
  )
}

interface CodeBlockProps {
  lang?: string
  code: string
  /** The code is still being written. */
  growing?: boolean
}

export function CodeBlock({ lang = '', code, growing = false }: CodeBlockProps) {
  const { ref, seen } = useSeen(code.length > SHORT_CODE)
  const { markup, rest } = useHighlighter({ lang, code, growing }, seen || growing)
  return (
    <div ref={ref} className="kv-code">
      <header>
        {lang.slice(0, LONGEST_LABEL) || 'text'}
        <CopyButton text={code} />
      </header>
      <SideScroller className="kv-code-text">
        <pre>
          <code>
            {/* biome-ignore lint/security/noDangerouslySetInnerHtml: the highlighter escapes the code that it wraps */}
            {markup && <span dangerouslySetInnerHTML={{ __html: markup }} />}
            {rest}
          </code>
        </pre>
      </SideScroller>
    </div>
  )
}
