import { useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import { useTranslate } from '@/core/i18n'
import { projectVisibilityMode } from '@/core/rules/work/projects'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { Card, CardHead } from '@/ui/card'
import { FieldError } from '@/ui/forms/form-field'
import { type ProjectProps, useProjectAction } from './project-parts'

type Visibility = 'open' | 'restricted'

export function ProjectVisibilityCard({ data: { project, visibilitySetting }, onChanged }: ProjectProps) {
  const t = useTranslate()
  const { busy, error, run, setError } = useProjectAction()
  // Kept while it is asked: a colleague's change meanwhile must not turn the question round.
  const [asked, setAsked] = useState<Visibility | null>(null)
  const [done, setDone] = useState<Visibility | null>(null)
  const mode = projectVisibilityMode(visibilitySetting)
  if (mode === 'hidden') return null
  const [current, target] = visibilitySetting?.restricted
    ? (['restricted', 'open'] as const)
    : (['open', 'restricted'] as const)
  const labelOf = (visibility: Visibility) => t(`proj.visibility.${visibility}`)

  function ask(visibility: Visibility | null) {
    setAsked(visibility)
    setDone(null)
    setError(null)
  }
  async function change(visibility: Visibility) {
    await extendedApi.setProjectVisibility(project.id, visibility)
    setAsked(null)
    setDone(visibility)
    onChanged()
  }

  return (
    <Card className="grid gap-1">
      <CardHead
        title={
          <>
            {t('proj.visibility.title')}
            <Badge tone={current === 'open' ? 'gray' : 'amber'}>{labelOf(current)}</Badge>
          </>
        }
        extra={
          mode === 'editable' &&
          !asked && (
            <Button size="small" onClick={() => ask(target)}>
              {t('proj.visibility.change', { label: labelOf(target) })}
            </Button>
          )
        }
      />
      <p className="kv-hint">{t('proj.visibility.openHint')}</p>
      <p className="kv-hint">{t('proj.visibility.restrictedHint')}</p>
      {mode === 'readonly' && <p className="kv-hint">{t('proj.visibility.readonly')}</p>}
      {asked && (
        <div role="alertdialog" aria-label={t('proj.visibility.title')} className="kv-note kv-note-warn mt-2">
          <p>{t(asked === 'open' ? 'proj.visibility.confirmOpen' : 'proj.visibility.confirmRestricted')}</p>
          <div className="kv-actions">
            <Button size="small" variant="primary" busy={busy} onClick={() => run(() => change(asked))}>
              {t('proj.visibility.confirm')}
            </Button>
            <Button autoFocus size="small" disabled={busy} onClick={() => ask(null)}>
              {t('proj.visibility.cancel')}
            </Button>
          </div>
        </div>
      )}
      {error && <FieldError>{error}</FieldError>}
      {done && (
        <p role="status" className="kv-secondary">
          {t('proj.visibility.done', { label: labelOf(done) })}
        </p>
      )}
    </Card>
  )
}
