// The work and knowledge tabs. Their segments replace the page, so they never add to the history.
import { useRef } from 'react'
import { useTranslate } from '@/core/i18n'
import { useKovraNav } from '@/core/navigation/nav'
import { defaultPageForNavKey, type NavPage, navKeyForPage } from '@/core/navigation/pages'
import { useTodoBadge } from '@/core/stores/badges'
import { CountBadge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { IconArrowLeft } from '@/ui/icons'
import { showWayOut, useEscapeToClose } from '@/ui/layers/escape-stack'
import { Segments } from '@/ui/segments'
import { NAV_ITEMS } from '../pages/nav-items'
import { MobilePage } from './mobile-page'
import { useTabPage } from './phone-navigation'

type Segment = 'todo' | 'work' | 'projects' | 'knowledge' | 'assets'

const DEFAULT_MOBILE_WORK_PAGE: NavPage = { name: 'work', tab: 'items' }

const pageOf = (segment: Segment) => (segment === 'work' ? DEFAULT_MOBILE_WORK_PAGE : defaultPageForNavKey(segment))
const showSegment = (segment: Segment) => useKovraNav.getState().replace(pageOf(segment))

export function MobileShipPage() {
  return <SegmentedPage segments={['todo', 'work', 'projects']} home="work" todoBadge={useTodoBadge()} />
}

export const MobileLibraryPage = () => <SegmentedPage segments={['knowledge', 'assets']} home="knowledge" />

interface SegmentedPageProps {
  segments: Segment[]
  /** Shown while the current page belongs to another tab. */
  home: Segment
  todoBadge?: number | null
}

function SegmentedPage({ segments, home, todoBadge }: SegmentedPageProps) {
  const t = useTranslate()
  const current = useTabPage()
  const own = segments.find((segment) => segment === navKeyForPage(current))
  const [segment, page] = own ? [own, current] : [home, pageOf(home)]
  const tab = useRef<HTMLDivElement>(null)
  const up = () => showSegment(segment)
  const isDetail = page.name !== segment
  useEscapeToClose((key) => (key === 'back' ? showWayOut(tab.current) || up() : 'pass'), isDetail)
  const nameOf = (key: Segment) => t(NAV_ITEMS[key].label)
  const choices = segments.map((key) => ({
    key,
    label: (
      <>
        {nameOf(key)}
        {key === 'todo' && <CountBadge count={todoBadge} />}
      </>
    ),
  }))

  return (
    <div ref={tab} className="kv-phone">
      {isDetail && (
        <Button data-way-out variant="ghost" className="kv-phone-up" icon={<IconArrowLeft />} onClick={up}>
          {nameOf(segment)}
        </Button>
      )}
      <Segments label={nameOf(home)} choices={choices} value={segment} onChange={showSegment} />
      <MobilePage page={page} />
    </div>
  )
}
