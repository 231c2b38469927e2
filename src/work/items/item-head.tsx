import { useState } from 'react'
import type { WorkItem } from '@/core/api/work/work-items'
import { useRelativeTime } from '@/core/format/use-time'
import { useTranslate } from '@/core/i18n'
import { openProject } from '@/core/navigation/openers'
import { Slot } from '@/core/registry'
import { useFeatureFlag } from '@/core/stores/features'
import { PersonMiniAvatar } from '@/ui/avatars/person-avatar'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { ColorSwatch } from '@/ui/color-swatch'
import { Hero } from '@/ui/hero'
import { InfoNote } from '@/ui/info-note'
import { WorkItemStatusBadge } from '@/ui/work-status-badge'

export function WorkItemHead({ item }: { item: WorkItem }) {
  const t = useTranslate()
  const ago = useRelativeTime()
  const canExtract = useFeatureFlag('kovra_knowledge_service') && item.status === 'completed'
  const [extracting, setExtracting] = useState(false)
  const [extracted, setExtracted] = useState<string | null>(null)
  const { project, owner, priority } = item
  function show(isOpen: boolean, text: string | null = null) {
    setExtracting(isOpen)
    setExtracted(text)
  }

  return (
    <>
      <Hero
        slogan={t('wi.slogan')}
        right={
          canExtract && (
            <Button variant="primary" onClick={() => show(true)}>
              {t('kn.extract.action')}
            </Button>
          )
        }
      >
        <div className="kv-actions">
          <h1>{item.title}</h1>
          <WorkItemStatusBadge status={item.status} />
          {priority && <Badge tone="gray">{t(`wi.priority.${priority}`)}</Badge>}
        </div>
        <div className="kv-item-about">
          {project ? (
            <button type="button" className="kv-named" onClick={() => openProject(project.id)}>
              <ColorSwatch color={project.color} />
              <span className="kv-cut">{project.name}</span>
            </button>
          ) : (
            <span>{t('wi.noProject')}</span>
          )}
          {owner && (
            <span className="kv-named">
              <PersonMiniAvatar person={owner} size={20} />
              <span className="kv-cut">{owner.name}</span>
            </span>
          )}
          <span>{t('wi.updated', { when: ago(item.updatedAt) })}</span>
        </div>
        {item.description && <Description text={item.description} />}
      </Hero>
      {extracted && <InfoNote role="status">{extracted}</InfoNote>}
      {extracting && (
        <Slot
          name="ExtractKnowledgeDialog"
          props={{ workItemId: item.id, onClose: () => setExtracting(false), onDone: (text) => show(false, text) }}
        />
      )}
    </>
  )
}

function Description({ text }: { text: string }) {
  const t = useTranslate()
  const [expanded, setExpanded] = useState(false)
  const isLong = text.length > 140 || text.split('\n').length > 3
  return (
    <>
      <p className={`kv-item-description ${isLong && !expanded ? 'line-clamp-3' : ''}`}>{text}</p>
      {isLong && (
        <button type="button" className="kv-more" aria-expanded={expanded} onClick={() => setExpanded(!expanded)}>
          {t(expanded ? 'wi.lessDescription' : 'wi.moreDescription')}
        </button>
      )}
    </>
  )
}
