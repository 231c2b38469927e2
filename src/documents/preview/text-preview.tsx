import { MarkdownBody } from '@/ui/markdown/markdown-body'
import { VerbatimText } from '@/ui/markdown/verbatim-text'

export function TextPreview({ name, text, markdown }: { name: string; text: string; markdown: boolean }) {
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it
    <section className="kv-preview-text" aria-label={name} tabIndex={0}>
      {markdown ? <MarkdownBody body={text} /> : <VerbatimText text={text} />}
    </section>
  )
}
