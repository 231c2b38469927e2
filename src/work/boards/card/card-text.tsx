import { type CardTextToken, cardTextTokens } from '@/core/rules/work/card-text'
import { IdReference } from '@/ui/markdown/reference-chips'
import { useActivePeople } from '../../people'

function draw(token: CardTextToken, key: number) {
  if (token.kind === 'text') return token.value
  if (token.kind !== 'mention') return <IdReference key={key} kind={token.kind} id={token.id} />
  return (
    <span key={key} className="kv-mention" title={token.id} data-known={token.known}>
      @{token.label}
    </span>
  )
}

export const CardTextTokens = ({ text }: { text: string }) => cardTextTokens(text, useActivePeople()).map(draw)
