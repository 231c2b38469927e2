import type { MouseEvent } from 'react'
import type { Poll, PollTally } from '@/core/api/chat/messages'
import type { Message } from '@/core/chat/message'
import { formatTimeLeft } from '@/core/format/relative-time'
import { type BaseTranslate, useBaseTranslate, useLocaleCode } from '@/core/i18n'
import { sumOf } from '@/core/rules/lists'
import { useParticipants } from '@/core/stores/participants'
import { MiniAvatar } from '@/ui/avatars/avatar'
import { AvatarCount } from '@/ui/avatars/avatar-face'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { cssVars } from '@/ui/css-vars'
import { IconBarChart, IconCheck } from '@/ui/icons'
import { leaveFocusWithRow } from './row-focus'
import { usePollVote } from './use-poll-vote'
import './poll-bubble.css'

const VOTERS_SHOWN = 3

function stateText({ closedAt, closedReason, expiresAt }: Poll, t: BaseTranslate, locale: string): string {
  if (closedAt) return t(closedReason === 'expired' ? 'pollBubble.expired' : 'pollBubble.closed')
  const left = formatTimeLeft(expiresAt, locale)
  if (!left) return t('pollBubble.open')
  return left === 'expired' ? t('pollBubble.expired') : t('pollBubble.leftSfx', { n: left })
}

const totalText = (n: number, t: BaseTranslate) =>
  n === 0 ? t('pollBubble.noVotes') : t(n === 1 ? 'pollBubble.nVotesOne' : 'pollBubble.nVotesOther', { n })

/** Of equal counts, the first. */
function leaderOf(tallies: PollTally[]): string | undefined {
  const most = Math.max(1, ...tallies.map(({ count }) => count))
  return tallies.find(({ count }) => count === most)?.optionId
}

export const PollBubble = ({ msg }: { msg: Message }) => (msg.poll ? <PollCard msg={msg} poll={msg.poll} /> : null)

function PollCard({ msg: { id, authorId, pollTallies: tallies = [] }, poll }: { msg: Message; poll: Poll }) {
  const t = useBaseTranslate()
  const locale = useLocaleCode()
  const author = useParticipants(({ byId }) => byId[authorId]?.name ?? authorId)
  const vote = usePollVote(id, poll, tallies)
  const total = sumOf(tallies, ({ count }) => count)
  const closed = Boolean(poll.closedAt)
  const leader = closed ? leaderOf(tallies) : undefined
  const finishing = (finish: () => unknown) => (event: MouseEvent<HTMLElement>) => {
    leaveFocusWithRow(event.currentTarget)
    finish()
  }

  return (
    <fieldset className="kv-poll" data-mode={poll.mode} aria-label={poll.question} disabled={closed}>
      <div className="kv-poll-line">
        <IconBarChart />
        <span className="kv-cut">
          {t('pollBubble.pollLabel')} · {author}
        </span>
        {poll.mode === 'multi' && (
          <Badge tone="gray" compact>
            {t('pollBubble.multi')}
          </Badge>
        )}
        <span className="ml-auto">{stateText(poll, t, locale)}</span>
      </div>
      <p className="kv-poll-question">{poll.question}</p>
      {poll.options.map((option) => (
        <PollOption
          key={option.id}
          text={option.text}
          tally={tallies.find(({ optionId }) => optionId === option.id)}
          total={total}
          chosen={vote.selection.includes(option.id)}
          leading={option.id === leader}
          onChoose={() => vote.choose(option.id)}
        />
      ))}
      <div className="kv-poll-line kv-poll-foot">
        <span className="kv-row-main">
          {totalText(total, t)}
          {!closed && vote.hasVoted && ` · ${t('pollBubble.youVoted')}`}
          {vote.error && <span role="alert"> · {vote.error}</span>}
        </span>
        {!closed && vote.unsent && (
          <>
            <Button size="small" variant="ghost" disabled={vote.busy} onClick={finishing(vote.reset)}>
              {t('pollBubble.reset')}
            </Button>
            <Button size="small" variant="primary" busy={vote.busy} onClick={finishing(vote.submit)}>
              {t(vote.busy ? 'pollBubble.saving' : 'pollBubble.submit')}
            </Button>
          </>
        )}
      </div>
    </fieldset>
  )
}

interface PollOptionProps {
  text: string
  tally?: PollTally
  total: number
  chosen: boolean
  leading: boolean
  onChoose(): void
}

function PollOption({ text, tally, total, chosen, leading, onChoose }: PollOptionProps) {
  const winning = useBaseTranslate()('pollBubble.winningTitle')
  const count = tally?.count ?? 0
  const share = total ? Math.round((count / total) * 100) : 0
  return (
    <button
      type="button"
      className="kv-poll-option"
      aria-pressed={chosen}
      style={cssVars({ share: `${share}%` })}
      onClick={onChoose}
    >
      <span className="kv-poll-marker">
        <IconCheck />
      </span>
      <span className="kv-cut" title={text}>
        {text}
      </span>
      {leading && (
        <span className="kv-poll-star" role="img" title={winning} aria-label={winning}>
          ★
        </span>
      )}
      <small>
        <PollVoterAvatars voterIds={tally?.voterIds ?? []} />
        <span>{total ? `${count} · ${share}%` : count}</span>
      </small>
    </button>
  )
}

function PollVoterAvatars({ voterIds }: { voterIds: string[] }) {
  const t = useBaseTranslate()
  const byId = useParticipants((participants) => participants.byId)
  const others = voterIds.length - VOTERS_SHOWN
  return (
    <span className="kv-stack">
      {voterIds.slice(0, VOTERS_SHOWN).map((id) => {
        const voter = byId[id]
        return voter ? (
          <MiniAvatar key={id} p={voter} size={16} title={voter.name} />
        ) : (
          <AvatarCount key={id} size={16} title={id} />
        )
      })}
      {others > 0 && (
        <AvatarCount size={16} title={`+${t('msgview.nMore', { n: others })}`}>
          +{others}
        </AvatarCount>
      )}
    </span>
  )
}
