import { Fragment, type KeyboardEvent, useId, useRef, useState } from 'react'
import { useResource } from '@/core/resource'
import { clamp } from '@/core/rules/values'
import { LinkButton } from '@/ui/button'
import { ConsoleLayer, useFocusTrap } from '@/ui/console/console-layer'
import { IconSearch } from '@/ui/icons'
import { isImeComposing, runKeyAction } from '@/ui/keyboard'
import { useSettled } from '@/ui/use-settled'
import { PlatformAdminApi } from '../api'
import { navigateConsole, useWindowEvent } from '../routing/navigation'
import { PAGE_GROUP, PALETTE_GROUP_LIMIT, type PaletteResult, searchPaletteResults } from './palette-results'

export function usePaletteShortcut(open: () => void): void {
  useWindowEvent('keydown', (event) => {
    if (!(event instanceof window.KeyboardEvent) || isImeComposing(event)) return
    if (!(event.metaKey || event.ctrlKey) || event.key.toLowerCase() !== 'k') return
    event.preventDefault()
    open()
  })
}

/** An empty key searches nothing. */
function useDebouncedSearch<Row>(key: string, loader: () => Promise<Row[]>) {
  const isSettled = useSettled(key, 150) === key
  const { data, error, loading, reload } = useResource(key && isSettled ? key : null, loader)
  return {
    rows: data ?? [],
    pending: key !== '' && (loading || !isSettled),
    failed: error !== null && !loading,
    retry: reload,
  }
}

function usePaletteSearches(query: string) {
  const q = query.trim()
  const identity = { q, limit: PALETTE_GROUP_LIMIT, identityOnly: true }
  const active = { ...identity, filter: 'active' }
  const companies = useDebouncedSearch(
    q,
    async () => (await PlatformAdminApi.companies(q, 0, PALETTE_GROUP_LIMIT)).companies,
  )
  const employees = useDebouncedSearch(q, async () => (await PlatformAdminApi.employeeDirectory(active)).rows)
  const computers = useDebouncedSearch(q, async () => (await PlatformAdminApi.computerDirectory(active)).rows)
  const connections = useDebouncedSearch(q, async () => (await PlatformAdminApi.connectionDirectory(identity)).rows)
  const blueprints = useDebouncedSearch(q && 'templates', async () => (await PlatformAdminApi.blueprints()).blueprints)
  const rows = {
    companies: companies.rows,
    employees: employees.rows,
    computers: computers.rows,
    connections: connections.rows,
    blueprints: blueprints.rows,
  }
  const searches = Object.entries({
    企业: companies,
    员工: employees,
    电脑: computers,
    连接: connections,
    模板: blueprints,
  })
  return {
    results: searchPaletteResults(query, rows),
    pending: searches.some(([, { pending }]) => pending),
    failures: searches.filter(([, { failed }]) => failed),
  }
}

const PLACEHOLDER = '搜索企业、员工、电脑、连接、模板或页面…'

export function SearchPalette({
  query,
  onQuery,
  onClose,
}: {
  query: string
  onQuery(text: string): void
  onClose(): void
}) {
  const id = useId()
  const panel = useRef<HTMLDivElement>(null)
  useFocusTrap(onClose, panel)
  const { results, pending, failures } = usePaletteSearches(query)
  const [wanted, setWanted] = useState(0)
  const withinList = (index: number) => clamp(index, 0, Math.max(0, results.length - 1))
  const active = withinList(wanted)

  function open({ route }: PaletteResult) {
    onClose()
    navigateConsole(route, { originSearch: query })
  }

  function onKeyDown(event: KeyboardEvent) {
    const step = (by: number) => () => {
      setWanted(withinList(active + by))
      document.getElementById(`${id}-${withinList(active + by)}`)?.scrollIntoView({ block: 'nearest' })
    }
    const result = results[active]
    // A page stands first only until the searches have answered.
    const Enter = () => result && !(pending && result.group === PAGE_GROUP) && open(result)
    runKeyAction(event, { ArrowDown: step(1), ArrowUp: step(-1), Enter })
  }

  return (
    <ConsoleLayer>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keyboard has Escape */}
      <div
        className="kovra-shell kv-modal-overlay"
        onMouseDown={({ target, currentTarget }) => target === currentTarget && onClose()}
      >
        <div ref={panel} role="dialog" aria-modal aria-label="搜索与跳转" className="kv-popover kv-jump">
          <label>
            <IconSearch />
            <input
              role="combobox"
              aria-label={PLACEHOLDER}
              aria-expanded
              aria-controls={id}
              aria-activedescendant={results[active] && `${id}-${active}`}
              autoComplete="off"
              placeholder={PLACEHOLDER}
              value={query}
              onChange={({ target }) => {
                onQuery(target.value)
                setWanted(0)
              }}
              onKeyDown={onKeyDown}
            />
          </label>
          <p role="status">{pending ? '正在搜索…' : results.length + failures.length === 0 && '没有结果。'}</p>
          {failures.map(([label, { retry }]) => (
            <p key={label} role="alert">
              {label}搜索失败 <LinkButton onClick={retry}>重试{label}搜索</LinkButton>
            </p>
          ))}
          <div id={id} role="listbox" aria-label="结果">
            {results.map((result, index) => (
              <Fragment key={result.key}>
                {result.group !== results[index - 1]?.group && <p aria-hidden>{result.group}</p>}
                <button
                  type="button"
                  role="option"
                  id={`${id}-${index}`}
                  tabIndex={-1}
                  aria-selected={index === active}
                  onMouseMove={() => setWanted(index)}
                  onClick={() => open(result)}
                >
                  <span className="kv-cut">{result.label}</span>
                  <small className="kv-cut">{result.hint}</small>
                </button>
              </Fragment>
            ))}
          </div>
          <footer>
            <span>↑↓ 选择</span>
            <span>回车 打开</span>
            <span>Esc 关闭</span>
          </footer>
        </div>
      </div>
    </ConsoleLayer>
  )
}
