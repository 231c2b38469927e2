import { expect } from 'vitest'
import type { WorkMethodList } from '@/core/api/knowledge/work-methods'
import type { PlatformCompanyDetail } from '@/core/api/platform/companies'
import type {
  EmployeeChangePreview,
  EmployeeMemoryList,
  EmployeeRunsPage,
  RunProcess,
} from '@/core/api/platform/employees'
import type { PlatformEmployee } from '@/core/api/platform/fleet'
import { endRun, startRun } from '../employees/runs'
import { found } from '../http/refusal'
import { blueprints, companies, computers, employees, people } from '../seed/handles'
import type { SignedIn } from '../testing'
import { test as base } from '../testing/fixture'
import { compareSkills } from './skill-changes'

const test = base.extend<{ operator: SignedIn; files(): Record<string, string> }>({
  operator: async ({ server }, use) => use(await server.signIn(people.operator.email)),
  files: ({ server }, use) =>
    use(() =>
      Object.fromEntries(
        server.app.db.skills
          .all()
          .filter(({ employeeId }) => employeeId === employees.bookkeeper.id)
          .map(({ path, body }) => [path, body]),
      ),
    ),
})

const company = `/admin/kovra/companies/${companies.songjian}`
const bookkeeper = `/admin/kovra/employees/${employees.bookkeeper.id}`
const [RECONCILE, REFUNDS, INVOICES] = [
  'skills/reconcile/SKILL.md',
  'skills/refunds/SKILL.md',
  'skills/invoices/SKILL.md',
] as const
const refused = (request: Promise<unknown>, code: string) => expect(request).rejects.toMatchObject({ code })
const shown = async (operator: SignedIn, id: string) =>
  (await operator.get<PlatformCompanyDetail>(company)).employees.find((each) => each.id === id)

test.each([
  // written, now, target
  [undefined, undefined, 't', 'add'],
  [undefined, 'c', 't', 'add exists'],
  ['b', 'b', 't', 'update'],
  ['b', 'b', 'b', 'keep'],
  ['b', 't', 't', 'update settled'],
  ['b', undefined, 'b', 'keep settled'],
  ['b', undefined, 't', 'update deleted'],
  ['b', '', 'b', 'keep modified'],
  ['b', 'c', undefined, 'remove modified'],
  ['b', 'b', undefined, 'remove'],
])('a file that was %j, is %j and shall be %j: %s', (written, now, target, expected) => {
  const files = (text?: string) => new Map(text === undefined ? [] : [['file', text]])
  const changes = compareSkills(files(written), files(now), files(target))
  const listed = (['add', 'update', 'keep', 'remove'] as const).filter((list) => changes[list].length > 0)
  expect(
    [...listed, ...changes.modified.map(() => 'settled'), ...changes.conflictDetails.map(({ kind }) => kind)].join(' '),
  ).toBe(expected)
})

test('an upgrade applies only what was previewed, once: a kept file stays and an overwritten one is backed up', async ({
  operator,
  files,
}) => {
  const before = files()
  const conflictChoices = { [INVOICES]: 'overwrite', [REFUNDS]: 'overwrite' }
  const upgrade = { version: 3, params: { reviewers: people.admin.id }, conflictChoices }
  const preview = () => operator.post<EmployeeChangePreview>(`${bookkeeper}/upgrade?dryRun=1`, upgrade)
  const confirm = (more: object) => operator.post(`${bookkeeper}/upgrade`, { ...upgrade, ...more })

  const early = await preview()
  expect(early.backup?.paths).toEqual([INVOICES])
  expect(JSON.stringify(early)).not.toContain('茶馆')
  await operator.patch(bookkeeper, { tools: ['bash', 'web'] })
  await refused(confirm({ previewToken: early.previewToken }), 'stale_preview')

  const { previewToken } = await preview()
  await refused(confirm({ previewToken, conflictChoices: {} }), 'choices_changed')
  await refused(confirm({ previewToken, params: { reviewers: people.owner.id } }), 'stale_preview')
  expect(files()).toEqual(before)
  await confirm({ previewToken })

  const after = files()
  expect(after[RECONCILE]).toBe(before[RECONCILE])
  expect(after[INVOICES]).toContain('红字发票')
  expect(after[REFUNDS]).toContain('跨月')
  expect(after['skills/bank-export/SKILL.md']).toBeUndefined()
  const backups = () =>
    Object.entries(files()).flatMap(([path, body]) => (path.startsWith('backups/skills/') ? body : []))
  expect(backups()).toEqual([before[INVOICES]])
  expect(await shown(operator, employees.bookkeeper.id)).toMatchObject({ blueprintVersion: 3, tools: ['bash', 'web'] })

  const back = await operator.post<EmployeeChangePreview>(`${bookkeeper}/upgrade?dryRun=1`, { version: 2 })
  expect(back.skills?.conflicts).toEqual([RECONCILE])
  await operator.post(`${bookkeeper}/upgrade`, { version: 2, previewToken: back.previewToken })
  expect(backups()).toHaveLength(1)
  await refused(confirm({ previewToken }), 'stale_preview')
})

test('a delivery with the company’s own model takes an engine that its template and its company allow', async ({
  operator,
  server,
}) => {
  const { db } = server.app
  const [claude, platforms] = [{ id: 'claude' }, { id: 'tvh' }]
  server.write(() => db.computers.update({ id: computers.kiln }, { engines: [{ id: 'grok' }, claude, platforms] }))
  const deliver = (name: string) =>
    operator.post<PlatformEmployee>(`${company}/employees`, {
      blueprintId: blueprints.bookkeeper,
      version: 3,
      name,
      computerId: computers.kiln,
      runtime: 'local_byoa',
      providerProfile: null,
      params: { ledger: '账本', reviewers: people.admin.id },
      requestId: name,
    })
  const engineOf = async (name: string) => db.employees.get((await deliver(name)).id)?.config.engine
  const allow = (...engines: string[]) =>
    server.write(() => db.companies.update({ id: companies.songjian }, { policies: { engines } }))
  allow()
  expect(await engineOf('one')).toBe('tvh')
  allow('claude', 'grok')
  expect(await engineOf('two')).toBe('claude')
})

test('new parameters rewrite the files, and an alignment keeps the old prompt as the job description', async ({
  operator,
  server,
  files,
}) => {
  const change = { params: { ledger: '金账本' }, conflictChoices: { [RECONCILE]: 'overwrite' } }
  const preview = await operator.post<EmployeeChangePreview>(`${bookkeeper}/params?dryRun=1`, change)
  expect(Object.keys(preview.diff)).toEqual(['system_prompt', 'blueprint_params'])
  await operator.post(`${bookkeeper}/params`, { ...change, previewToken: preview.previewToken })
  expect(files()[RECONCILE]).toContain('金账本')

  const writer = () => found(server.app.db.employees.get(employees.writer.id), 'Employee')
  const { role, config } = writer()
  const align = `/admin/kovra/employees/${employees.writer.id}/align-self-serve`
  const { previewToken } = await operator.post<EmployeeChangePreview>(align, { dryRun: true })
  await operator.post(align, { dryRun: false, previewToken })
  expect(writer()).toMatchObject({
    role,
    blueprint: { id: blueprints.general },
    config: { jobDescription: config.systemPrompt },
  })
})

test('a pack that two sources mounted goes with the last of them', async ({ operator, server, files }) => {
  const before = files()
  const pack = { packId: 'weekly-report', packVersion: 1, sourceKind: 'manual' }
  expect(await operator.post(`${bookkeeper}/skill-packs/mount`, pack)).toEqual({ filesWritten: 2 })
  const { skillPackMounts } = server.app.db
  const bound = { sourceKind: 'connector_binding', sourceRef: 'binding' } as const
  const [manual] = skillPackMounts.all()
  server.app.store.write(() =>
    skillPackMounts.put({ ...found(manual, 'Mount'), ...bound, id: 'qing:weekly-report:connector_binding:binding' }),
  )
  await operator.post(`${bookkeeper}/skill-packs/unmount`, pack)
  expect(files()).toHaveProperty(['skills/weekly-report/SKILL.md'])
  await operator.post(`${bookkeeper}/skill-packs/unmount`, { ...pack, ...bound })
  expect(files()).toEqual(before)
})

test('steps and memories need the company’s consent, are redacted, and leave an entry in its log', async ({
  operator,
  server,
}) => {
  const { app } = server
  const run = app.store.write(() => {
    const at = new Date().toISOString()
    const steps = [{ at, kind: 'input' as const, title: '消息', text: '发给 lin@songjian.example，密码：hunter2' }]
    const started = startRun(app, found(app.db.employees.get(employees.bookkeeper.id), 'Employee'), {
      cause: 'message',
      steps,
      at,
    })
    return found(endRun(app, started, { status: 'completed' }), 'Run')
  })
  const looks = () =>
    app.db.audit
      .all()
      .filter(
        ({ forCompany, actorId, kind }) =>
          forCompany && actorId === people.operator.id && kind.endsWith('_viewed') && kind.startsWith('platform'),
      ).length
  const before = looks()
  expect((await operator.get<RunProcess>(`${bookkeeper}/runs/${run.id}`)).items[0]?.detail.text).toBe(
    '发给 [邮箱]，密码：[已隐去]',
  )
  await operator.get<EmployeeMemoryList>(`${bookkeeper}/memories`)
  expect(looks()).toBe(before + 2)

  app.store.write(() => app.db.companies.update({ id: companies.songjian }, { policies: {} }))
  await refused(operator.get(`${bookkeeper}/runs/${run.id}`), 'work_process_not_granted')
  await refused(operator.get(`${bookkeeper}/memories`), 'work_process_not_granted')
  const first = await operator.get<EmployeeRunsPage>(`${bookkeeper}/runs?limit=1`)
  const rest = await operator.get<EmployeeRunsPage>(`${bookkeeper}/runs?limit=200&before=${first.nextBefore}`)
  expect(first.access).toMatchObject({ granted: false, answered: false })
  expect([...first.rows, ...rest.rows]).toHaveLength(app.db.runs.by('employee', employees.bookkeeper.id).length)
})

test('without learning, work methods stop and none takes effect until it is allowed again', async ({
  operator,
  owner,
  server,
}) => {
  const { id } = employees.writer
  server.write(() => server.app.db.employees.update({ id }, { managedBy: 'platform' }))
  const setMode = (mode: string | null) => operator.patch(`/admin/kovra/employees/${id}/learning-mode`, { mode })
  const methods = `/kovra/learning/agents/${id}/work-methods`
  const inEffect = async () =>
    (await owner.get<WorkMethodList>(methods)).workMethods.filter(({ state }) => state === 'active')

  await setMode('disabled')
  expect(await inEffect()).toEqual([])
  await refused(owner.post(`${methods}/copy-tone/restore`), 'learning_disabled')
  await setMode(null)
  await owner.post(`${methods}/copy-tone/restore`)
  expect(await inEffect()).toMatchObject([{ skillName: 'copy-tone', ruleCount: 3 }])
})

test('a move waits for a turn under way, but not for an example’s run that never ends', async ({
  operator,
  server,
}) => {
  const { app } = server
  const care = found(app.db.employees.get(employees.care.id), 'Employee')
  const turn = server.write(() => startRun(app, care, { cause: 'message' }))
  await operator.post(`/admin/kovra/employees/${care.id}/computer-migrations`, { computerId: computers.spare })
  const move = () => expect.poll(() => app.db.migrations.all().at(-1), { timeout: 10_000 })
  await move().toMatchObject({ waitingFor: 'employee_busy' })
  server.write(() => endRun(app, turn, { status: 'completed' }))
  await move().toMatchObject({ status: 'completed' })
})

test('a new company code leaves the addresses that exist', async ({ operator }) => {
  const address = `${company}/employees/${employees.care.id}/email`
  await operator.put(`${company}/email-settings`, { companyCode: 'pine' })
  expect(await operator.get(address)).toMatchObject({ companyCode: 'pine', email: 'care.songjian@kovra.example' })
  await refused(
    operator.put(`/admin/kovra/companies/${companies.harbor}/email-settings`, { companyCode: 'songjian' }),
    'company_code_taken',
  )
  expect(await operator.put(address, { prefix: 'care' })).toMatchObject({ email: 'care.pine@kovra.example' })
})

test('a model is pinned only from what the computer offers, and the pin is lost with the engine', async ({
  operator,
  server,
}) => {
  const { db, store } = server.app
  const modelCatalog = {
    trustedModels: true,
    supportsReasoningEffort: true,
    models: [{ id: 'big', label: 'Big', reasoningEfforts: ['high'] }],
  }
  store.write(() =>
    db.computers.update({ id: computers.desk }, { engines: [{ id: 'tvh' }, { id: 'claude', modelCatalog }] }),
  )
  const pin = {
    computerId: computers.desk,
    providerProfile: null,
    engine: 'claude',
    model: 'big',
    reasoningEffort: 'high',
  }
  await refused(operator.patch(bookkeeper, { ...pin, model: 'other' }), 'engine_model_not_supported')
  await refused(operator.patch(bookkeeper, { ...pin, reasoningEffort: 'low' }), 'engine_effort_not_supported')
  await refused(operator.patch(bookkeeper, { ...pin, engine: 'codex' }), 'employee_computer_incompatible')
  await operator.patch(bookkeeper, pin)
  expect(await shown(operator, employees.bookkeeper.id)).toMatchObject({
    ...pin,
    operatorModelPin: true,
  } satisfies Partial<PlatformEmployee>)
  await operator.patch(bookkeeper, { engine: 'tvh', providerProfile: 'kovra-managed' })
  expect(await shown(operator, employees.bookkeeper.id)).toMatchObject({
    model: null,
    reasoningEffort: null,
    operatorModelPin: false,
  })
})
