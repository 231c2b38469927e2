// What saving a connection asks first, sends, and says afterwards.
import type { EnterpriseConnection } from '@/core/api/platform/connections'
import { overNewest } from '@/core/collections'
import { connectionAddress, withoutTrailingSlash } from '@/core/rules/platform/connections'

/** What a form hands on. A built-in type has only the first two. */
export interface ConnectionDraft extends Partial<Pick<EnterpriseConnection, 'execution' | 'credentialMode'>> {
  name: string
  config: Record<string, string>
  definition?: { id: string; version: string }
  handOverTo?: string
}

export interface Question {
  text: string
  okText?: string
  danger?: boolean
}

const MODE_QUESTIONS = {
  per_agent: '改成「每个员工各用自己的账号」后，在企业给员工逐个录入账号之前，所有绑定的员工都不能用这条连接。继续？',
  shared:
    '改回「所有员工共用一个账号」？员工各自的账号保留但不再使用，所有员工改用连接上的共用账号（没有就要企业录入）。',
}

/** What to save of a form that was opened on an older record, so that it undoes no colleague's change. */
export function overNewestConnection(
  opened: ConnectionDraft,
  typed: ConnectionDraft,
  newest: ConnectionDraft,
): ConnectionDraft {
  // A stored definition has a name too, by which an untouched one would pass for changed.
  const keepsVersion = typed.definition?.version === opened.definition?.version
  return {
    ...overNewest(opened, { ...typed, definition: keepsVersion ? opened.definition : typed.definition }, newest),
    config: overNewest(opened.config, typed.config, newest.config),
  }
}

const ifChanged = <Value>(value: Value, before: Value) => (value === before ? undefined : value)

export function planEdit(connection: EnterpriseConnection, draft: ConnectionDraft) {
  const { name, config, handOverTo } = draft
  const execution = ifChanged(draft.execution, connection.execution)
  const credentialMode = ifChanged(draft.credentialMode, connection.credentialMode)
  const definition = draft.definition?.version === connection.definition?.version ? undefined : draft.definition
  const readdressed = connectionAddress(connection) !== withoutTrailingSlash(connectionAddress(draft))
  const hasCredentials = [connection, ...connection.accounts].some(({ credential }) => credential)
  const revokes = hasCredentials && (readdressed || execution === 'computer')

  const questions: Question[] = []
  if (revokes) {
    const cause = execution === 'computer' ? '换到员工电脑上执行' : '改地址'
    const extent = draft.definition ? '（含每个员工的账号）' : ''
    questions.push({ text: `${cause}会吊销企业已录入的凭据${extent}，企业需要重新录入。继续？` })
  }
  if (definition) {
    const text = `把「${name}」切到 ${definition.id}@${definition.version}？凭据保留；若新版本的登录方式变了，企业需要重新录入。现有绑定不兼容时会被拒绝。`
    questions.push({ text, okText: '切换版本', danger: false })
  }
  if (credentialMode && !handOverTo) questions.push({ text: MODE_QUESTIONS[credentialMode] })

  let notice = '连接已更新。'
  if (handOverTo) notice = '已改为每个员工各用自己的账号，原共用账号已转给所选员工。'
  else if (revokes && !draft.definition) notice = '地址已修改，原凭据已吊销。'
  else if (execution === 'server' && hasCredentials && !readdressed) notice = '已改回服务端执行，已录入的凭据保留。'
  return { questions, notice, changes: { name, config, definition, execution, credentialMode, handOverTo } }
}
