import type { WorkMethodCandidate } from '@/core/api/knowledge/work-methods'
import { useTranslate } from '@/core/i18n'
import { diffCounts, diffWithoutFrontMatter, stripFrontMatter } from '@/core/rules/knowledge/front-matter'
import { hasPreviousRule, hasWorkMethodDiff } from '@/core/rules/knowledge/work-methods'
import { useUserId } from '@/core/session/session'
import { TextDiffView } from '@/ui/diff/diff-views'
import { TextBox } from '../parts'
import { FullText } from './card-parts'

interface PartProps {
  candidate: WorkMethodCandidate
}

function Rule({ tone, label, text }: { tone: 'red' | 'green'; label: string; text?: string | null }) {
  return (
    <div className={`kv-ask-rule kv-tone-${tone}`}>
      <small>{label}</small>
      <p>{tone === 'red' ? <del>{text}</del> : text}</p>
    </div>
  )
}

export function RuleCompare({ candidate }: PartProps) {
  const t = useTranslate()
  const { changeKind, ruleText, previousRuleText } = candidate
  if (!hasPreviousRule(candidate))
    return ruleText && !hasWorkMethodDiff(candidate) && <Rule tone="green" label={t('wm.card.rule')} text={ruleText} />
  return (
    <>
      <Rule
        tone="red"
        label={t(changeKind === 'rule_remove' ? 'wm.card.removed' : 'wm.card.before')}
        text={previousRuleText}
      />
      {changeKind === 'rule_replace' && ruleText && <Rule tone="green" label={t('wm.card.after')} text={ruleText} />}
    </>
  )
}

export function WorkMethodTextView({ candidate }: PartProps) {
  const t = useTranslate()
  if (!candidate.body) return null
  const diff = diffWithoutFrontMatter(candidate.diff)
  return (
    <>
      {hasWorkMethodDiff(candidate) && (
        <>
          <p className="kv-hint">{t('wm.card.diffStats', diffCounts(diff))}</p>
          <TextBox vh={50}>
            <TextDiffView diff={diff} />
          </TextBox>
        </>
      )}
      <FullText text={stripFrontMatter(candidate.body)} />
    </>
  )
}

export function WorkMethodSourceQuote({ candidate: { sourceMessage } }: PartProps) {
  const t = useTranslate()
  const userId = useUserId()
  if (!sourceMessage) return null
  return (
    <blockquote>
      <small>
        {sourceMessage.authorId === userId
          ? t('wm.card.sourceYou')
          : t('wm.card.source', { name: sourceMessage.authorName ?? '' })}
      </small>
      <p>{sourceMessage.body}</p>
    </blockquote>
  )
}
