import { useMemo } from 'react'
import { useTranslate } from '@/core/i18n'
import { useCopy } from '../use-copy'
import { highlight, useHighlighter } from './highlighter'
import { SideScroller } from './side-scroller'

const COPIED_MS = 1400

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
  const highlighter = useHighlighter()
  const markup = useMemo(
    () => highlighter && highlight(highlighter, lang, code, growing),
    [highlighter, lang, code, growing],
  )
  return (
    <div className="kv-code">
      <header>
        {lang || 'text'}
        <CopyButton text={code} />
      </header>
      <SideScroller className="kv-code-text">
        <pre>
          {/* biome-ignore lint/security/noDangerouslySetInnerHtml: the highlighter escapes the code that it wraps */}
          {markup ? <code dangerouslySetInnerHTML={{ __html: markup }} /> : <code>{code}</code>}
        </pre>
      </SideScroller>
    </div>
  )
}
