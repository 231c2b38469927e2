import { type Translate, useTranslate } from '@/core/i18n'
import { joinClassNames } from './class-names'
import './move-checklist.css'

const KEPT = {
  title: 'emp.computer.keepTitle',
  colour: 'kv-text-green',
  items: [
    'emp.computer.keep.history',
    'emp.computer.keep.work',
    'emp.computer.keep.knowledge',
    'emp.computer.keep.profile',
  ],
} as const
const LEFT = { title: 'emp.computer.leaveTitle', colour: 'kv-text-amber' } as const
const PLAIN_MOVE = [
  KEPT,
  { ...LEFT, items: ['emp.computer.leave.memory', 'emp.computer.leave.files', 'emp.computer.leave.browser'] },
] as const
const MIGRATION = [
  KEPT,
  {
    title: 'emp.computer.migrateTitle',
    colour: 'kv-text-blue',
    items: ['emp.computer.migrate.memory', 'emp.computer.migrate.files', 'emp.computer.migrate.private'],
  },
  { ...LEFT, items: ['emp.computer.leave.browser', 'emp.computer.migrate.leave.turn'] },
] as const

interface MoveChecklistProps {
  migrate: boolean
  /** For a screen that is fixed to one language. */
  translate?: Translate
  className?: string
}

/** What a change of computer does to an employee. */
export function MoveChecklist({ migrate, translate, className }: MoveChecklistProps) {
  const inOwnLanguage = useTranslate()
  const t = translate ?? inOwnLanguage
  return (
    <div className={joinClassNames('kv-move-checklist', className)}>
      {(migrate ? MIGRATION : PLAIN_MOVE).map(({ title, colour, items }) => (
        <div key={title}>
          <b className={colour}>{t(title)}</b>
          <ul>
            {items.map((item) => (
              <li key={item}>{t(item)}</li>
            ))}
          </ul>
        </div>
      ))}
    </div>
  )
}
