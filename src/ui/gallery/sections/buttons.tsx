import { useState } from 'react'
import { Button, IconButton } from '../../button'
import { IconPin, IconPlus, IconSearch } from '../../icons'
import { FilterChips, Segments } from '../../segments'
import { Specimen, useSample } from '../section'

const VARIANTS = ['primary', 'plain', 'ghost', 'danger', 'ghost-danger'] as const

export function Section() {
  const sample = useSample()
  const [filter, setFilter] = useState('all')
  const [pinned, setPinned] = useState(true)
  const label = sample('Create', '创建')
  const search = sample('Search', '搜索')
  const choices = [
    { key: 'all', label: sample('All', '全部') },
    { key: 'unread', label: sample('Unread', '未读') },
    { key: 'groups', label: sample('Groups', '群组') },
  ]
  const counted = choices.map((choice, index) => ({ ...choice, count: [16, 3, 0][index] }))

  return (
    <>
      {VARIANTS.map((variant) => (
        <Specimen key={variant} name={`Button ${variant}: at rest, with an icon, small, disabled, busy`}>
          <Button variant={variant}>{label}</Button>
          <Button variant={variant} icon={<IconPlus />}>
            {label}
          </Button>
          <Button variant={variant} size="small">
            {label}
          </Button>
          <Button variant={variant} disabled>
            {label}
          </Button>
          <Button variant={variant} busy>
            {label}
          </Button>
        </Specimen>
      ))}
      <Specimen name="Button, wide">
        <Button variant="primary" size="wide" className="max-w-80">
          {label}
        </Button>
      </Specimen>
      <Specimen name="IconButton: at rest, pressed, disabled, busy">
        <IconButton label={search}>
          <IconSearch />
        </IconButton>
        <IconButton label={sample('Pin', '置顶')} aria-pressed={pinned} onClick={() => setPinned(!pinned)}>
          <IconPin />
        </IconButton>
        <IconButton label={search} disabled>
          <IconSearch />
        </IconButton>
        <IconButton label={search} busy />
      </Specimen>
      <Specimen name="Segments, FilterChips">
        <Segments label={sample('View', '视图')} choices={choices} value={filter} onChange={setFilter} />
        <div className="gallery-air">
          <FilterChips label={sample('Filter', '筛选')} choices={counted} value={filter} onChange={setFilter} />
        </div>
      </Specimen>
    </>
  )
}
