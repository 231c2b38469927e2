import { type ReactNode, useEffect, useState } from 'react'
import type { RealtimeEvent } from '@/core/api/events'
import { useTranslate } from '@/core/i18n'
import { useKovraNav } from '@/core/navigation/nav'
import type { NavPage } from '@/core/navigation/pages'
import { useResource } from '@/core/resource'
import { onEvent } from '@/core/transport/events'
import { Button, LinkButton } from '@/ui/button'
import { Fold } from '@/ui/page/fold'
import { TextBox } from '../parts'

type CardEvent = 'knowledge_review.updated' | 'knowledge_consent.updated' | 'learned_skill.updated'

const idIn = (event: RealtimeEvent<CardEvent>) => ('itemId' in event ? event.itemId : event.lsvId)

/** A card's record, which follows its event. Once it was refused as not this person's to see, it is gone for good. */
export function useCardRecord<Record>(eventType: CardEvent, id: string, load: () => Promise<Record>) {
  const [isHidden, setHidden] = useState(false)
  const { data: record, status, reload, replace } = useResource(isHidden ? null : `${eventType}:${id}`, load)
  if (status === 403 || status === 404) setHidden(true)
  useEffect(() => onEvent(eventType, (event) => idIn(event) === id && reload()), [eventType, id, reload])
  return { record, reload, replace }
}

export function SettledCard({ summary, children }: { summary: ReactNode; children: ReactNode }) {
  return (
    <Fold className="kv-ask-settled" summary={<span>{summary}</span>}>
      <div>{children}</div>
    </Fold>
  )
}

export const Quoted = ({ title, strong }: { title: string; strong: boolean }) =>
  strong ? <b>《{title}》</b> : `《${title}》`

export function PageLink({ page, children }: { page: NavPage; children: string }) {
  return <LinkButton onClick={() => useKovraNav.getState().go(page)}>{children}</LinkButton>
}

export function FullText({ text }: { text: ReactNode }) {
  const t = useTranslate()
  const [isShown, setShown] = useState(false)
  return (
    <>
      <Button
        size="small"
        variant="ghost"
        className="-ml-2 justify-self-start"
        aria-expanded={isShown}
        onClick={() => setShown(!isShown)}
      >
        {t(isShown ? 'wm.card.hideText' : 'wm.card.fullText')}
      </Button>
      {isShown && <TextBox vh={50}>{text}</TextBox>}
    </>
  )
}
