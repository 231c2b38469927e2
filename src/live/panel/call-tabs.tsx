// On a narrow panel an interview's card and the call take turns, and the one out of sight says when it has news.
import { useState } from 'react'
import { useTranslate } from '@/core/i18n'
import { Segments } from '@/ui/segments'
import { callTabAttention, LIVE_NOTICE_MS } from '../call-panel-rules'
import { noteChangeSnippet } from '../note-edits'
import type { LiveCallSnapshot } from '../session/snapshot'
import { useRecent } from '../use-recent'

type Tab = 'call' | 'notes'

/** There is no `tab` while both stand side by side. */
export function useCallTabs({ scene, handoffs, missedHandoff, ending }: LiveCallSnapshot, tabbed: boolean) {
  const [chosen, setChosen] = useState<Tab>('call')
  const [news, setNews] = useState<{ seq: number; text: string | null } | null>(null)
  const facts = {
    seq: scene?.fresh.seq ?? 0,
    ending: Boolean(ending),
    missedId: missedHandoff?.id ?? null,
    handoffs: handoffs.map(({ id, state }) => `${id}:${state}`),
  }
  const [seen, setSeen] = useState(facts)
  const tab = tabbed ? chosen : null
  const { seq, text } = useRecent(news, LIVE_NOTICE_MS) ?? {}

  function select(next: Tab): void {
    if (next !== chosen) setNews(null)
    setChosen(next)
  }

  if (JSON.stringify(facts) !== JSON.stringify(seen)) {
    setSeen(facts)
    const attention = tab === 'notes' && callTabAttention(seen, facts)
    if (attention === 'switch') select('call')
    else if (attention) setNews({ seq: facts.seq, text: null })
    else if (tab === 'call' && scene && facts.seq !== seen.seq)
      setNews({ seq: facts.seq, text: noteChangeSnippet(scene.state, scene.fresh.keys) })
  }
  if (!tabbed && news) setNews(null)

  return { tab, select, otherHasNews: news !== null, toast: text ? { seq, text } : null }
}

export function CallTabs({ tab, select, otherHasNews }: { tab: Tab; select(tab: Tab): void; otherHasNews: boolean }) {
  const t = useTranslate()
  const choice = (key: Tab, label: string, news: string) => ({
    key,
    label,
    count: otherHasNews && key !== tab ? <span role="img" aria-label={news} className="kv-light block" /> : undefined,
  })
  const choices = [
    choice('call', t('live.notes.tabCall'), t('live.notes.tabCallNew')),
    choice('notes', t('live.notes.title'), t('live.notes.tabNew')),
  ]
  return (
    <Segments className="kv-call-tabs" label={t('live.notes.title')} choices={choices} value={tab} onChange={select} />
  )
}
