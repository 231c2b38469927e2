import { useState } from 'react'
import { useTranslate } from '@/core/i18n'
import { useKovraNav } from '@/core/navigation/nav'
import { Button } from '@/ui/button'
import { joinClassNames } from '@/ui/class-names'
import { IconPlus } from '@/ui/icons'
import { PageHead } from '@/ui/page/page-head'
import { Tabs } from '@/ui/tabs'
import { WorkItemCreateDialog } from '../items/create-dialog'
import { WorkItemList } from '../items/work-item-list'
import { WorkRowsList } from '../items/work-rows-list'
import { BoardsScreen } from './boards-screen'
import { MobileBoardView } from './mobile-board'
import './boards.css'

export function WorkPage({ tab, mobile }: { tab?: string; mobile?: boolean }) {
  const t = useTranslate()
  const [creating, setCreating] = useState(false)
  const [created, setCreated] = useState(0)
  const tabs = [
    { key: 'board', label: t('work.tab.board') },
    { key: 'list', label: t('work.tab.list') },
    { key: 'items', label: t('wi.listTitle') },
  ]
  const board = mobile ? <MobileBoardView /> : <BoardsScreen />

  return (
    <div className={joinClassNames('kv-work-page', mobile && 'kv-work-page-phone')}>
      <PageHead title={t('work.title')} sub={t('work.subtitle')}>
        <Button variant="primary" icon={<IconPlus />} onClick={() => setCreating(true)}>
          {t('work.new')}
        </Button>
      </PageHead>
      <Tabs
        label={t('work.title')}
        tabs={tabs}
        active={tab ?? null}
        onChange={(key) => useKovraNav.getState().replace({ name: 'work', tab: key })}
      />
      {tab === 'board' ? (
        board
      ) : (
        <div className="kv-view kv-scroll">
          {tab === 'items' ? <WorkItemList created={created} /> : <WorkRowsList />}
        </div>
      )}
      {creating && (
        <WorkItemCreateDialog
          requireCard={tab !== 'items'}
          onClose={() => setCreating(false)}
          onCreated={() => setCreated(created + 1)}
        />
      )}
    </div>
  )
}
