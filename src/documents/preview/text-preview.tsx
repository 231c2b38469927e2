import { MarkdownBody } from '@/ui/markdown/markdown-body'

/** A longer text is shown as its source, since markdown is parsed and laid out in one go. */
const MAX_MARKDOWN_CHARS = 100_000
/** Whole lines where there are any. The browser lays out only the pieces in view; all of 2 MB would take it seconds. */
const PIECE = /.{1,8000}(?:\n|$)|.{1,8000}/gsu

export function TextPreview({ name, text, markdown }: { name: string; text: string; markdown: boolean }) {
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it
    <section className="kv-preview-text" aria-label={name} tabIndex={0}>
      {markdown && text.length <= MAX_MARKDOWN_CHARS ? (
        <MarkdownBody body={text} />
      ) : (
        text.match(PIECE)?.map((piece, place) => <pre key={place}>{piece}</pre>)
      )}
    </section>
  )
}
