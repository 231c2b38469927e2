import { useState } from 'react'
import { Button } from '../../button'
import { Card, CardHead, StatTile } from '../../card'
import { Hero, PageHero } from '../../hero'
import { IconBriefcase, IconCheckCircle, IconCoins, IconFolder, IconRobot } from '../../icons'
import { InfoNote } from '../../info-note'
import { ProgressBar } from '../../progress-bar'
import { EmptyState, LoadFailed, Skeleton } from '../../states'
import { Tabs } from '../../tabs'
import { Specimen, useSample } from '../section'

const nothing = () => {}

export function Section() {
  const sample = useSample()
  const [tab, setTab] = useState('work')
  const tabs = [
    { key: 'project', label: sample('Project', '项目') },
    { key: 'work', label: sample('Linked work (5)', '关联工作（5）') },
    { key: 'knowledge', label: sample('Knowledge', '知识') },
  ]
  const create = <Button variant="primary">{sample('New work', '创建工作')}</Button>
  const poster = sample('People think,\nAI acts', '人有所思\nAI 有所行')
  const today = sample('3 more than yesterday', '比昨天多 3 个')

  return (
    <div className="gallery-on-air">
      <Specimen name="Hero">
        <Hero slogan={poster} right={create}>
          <h1>{sample('Work', '工作')}</h1>
          <p>{sample('Every card of people and digital staff.', '人和数字员工的每张卡片，都在这里。')}</p>
        </Hero>
      </Specimen>
      <Specimen name="PageHero, and compact on air">
        <PageHero title={poster} subtitle={'Human + AI\nachieve together'} />
        <PageHero title={poster} compact onAir />
      </Specimen>
      <Specimen name="StatTile">
        <div className="kv-stats">
          <StatTile icon={<IconRobot />} tone="blue" label={sample('At work', '在岗')} value={6} foot={today} />
          <StatTile icon={<IconCheckCircle />} tone="green" label={sample('Done', '已完成')} value={28} foot={today} />
          <StatTile
            icon={<IconCoins />}
            tone="amber"
            label={sample('Used', '已用')}
            value="7,916"
            unit={sample('cr', '积分')}
          />
        </div>
      </Specimen>
      <Specimen name="Card, CardHead, Tabs, ProgressBar, InfoNote">
        <Card className="grid gap-3">
          <CardHead
            icon={<IconFolder />}
            title={sample('Key projects', '重点项目')}
            action={{ label: sample('View all', '查看全部'), onClick: nothing }}
          />
          <Tabs tabs={tabs} active={tab} onChange={setTab} />
          <ProgressBar percent={62} />
          <ProgressBar percent={140} tone="red" label={sample('Budget', '预算')} />
          <InfoNote>
            {sample('No code yet? Check that the address was invited.', '没收到？请确认邮箱已被邀请。')}
          </InfoNote>
          <InfoNote tone="warn">{sample('80% of the credits are used.', '企业积分已使用 80%。')}</InfoNote>
        </Card>
      </Specimen>
      <Specimen name="Skeleton, EmptyState, LoadFailed">
        <Card>
          <Skeleton />
        </Card>
        <Card>
          <EmptyState
            icon={<IconBriefcase />}
            hint={sample('Start from a message.', '从一条消息开始。')}
            action={create}
          >
            {sample('No work under way', '还没有进行中的工作')}
          </EmptyState>
        </Card>
        <Card>
          <LoadFailed error={sample('the network is down', '网络中断')} onRetry={nothing} />
        </Card>
      </Specimen>
    </div>
  )
}
