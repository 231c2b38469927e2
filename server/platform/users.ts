import type {
  AccountScope,
  Operator,
  PlatformStats,
  PlatformUserAccount,
  PlatformUserDetail,
  PlatformUserList,
  Tier,
} from '@/core/api/platform/accounts'
import { oneOf } from '@/core/rules/values'
import type { UserRecord } from '../account/records'
import { endSessions } from '../account/sessions'
import type { App } from '../app'
import { audit } from '../company/audit'
import { avatarUrlOf, employeesOf } from '../company/participants'
import { companiesOf } from '../http/membership'
import { countIn, limitIn, matching } from '../http/operator'
import { conflict, forbidden, found } from '../http/refusal'
import { asOperator, type PersonCall } from '../http/route'
import { newestFirst, now } from '../time'

const usersIn = ({ db }: App, scope: AccountScope) => db.users.all().filter(({ standing }) => standing === scope)

function toAccount(app: App, user: UserRecord): PlatformUserAccount {
  const { id, name, email, tier, createdAt, lastLoginAt, deletedAt = null, operator = false, standing } = user
  const companyCount = companiesOf(app, id).length
  return {
    id,
    name,
    email,
    tier,
    createdAt,
    lastLoginAt,
    deletedAt,
    companyCount,
    avatarUrl: avatarUrlOf(app, user),
    isAdmin: operator,
    suspended: standing === 'suspended',
  }
}

const toDetail = (app: App, user: UserRecord): PlatformUserDetail => ({
  ...toAccount(app, user),
  suspendedAt: user.suspension?.at,
  suspendedBy: user.suspension?.by,
  suspensionReason: user.suspension?.reason,
  companies: companiesOf(app, user.id).map(({ id, name, slug, role }) => ({
    id,
    name,
    slug,
    role,
    agentCount: employeesOf(app, id).length,
  })),
})

function stats(app: App): PlatformStats {
  const active = usersIn(app, 'active')
  const [suspended, deleted] = [usersIn(app, 'suspended').length, usersIn(app, 'deleted').length]
  const on = (tier: Tier) => active.filter((user) => user.tier === tier).length
  const admins = active.filter(({ operator }) => operator).length
  return {
    users: {
      total: active.length + suspended,
      active: active.length,
      suspended,
      deleted,
      admins,
      tiers: { free: on('free'), pro: on('pro'), max: on('max') },
    },
  }
}

function list(call: PersonCall): PlatformUserList {
  const scope = oneOf(['suspended', 'deleted'] as const, call.query('scope'), 'active')
  const tier = call.query('tier')
  const ofTier = usersIn(call, scope).filter((user) => !tier || user.tier === tier)
  const users = matching(ofTier, call.query('q'), ({ id, name, email }) =>
    scope === 'deleted' ? [id] : [id, name, email],
  )
  const page = newestFirst(users, (user) => user.createdAt)
    .slice(countIn(call, 'offset', 0))
    .slice(0, limitIn(call, 50))
  return { scope, items: page.map((user) => toAccount(call, user)), total: users.length }
}

function change(call: PersonCall): PlatformUserDetail {
  const { db, body } = call
  const user = found(db.users.get(call.param('id')), 'User')
  if (user.standing === 'deleted' || user.standing === 'waitlisted')
    throw conflict('This account is not in use', 'account_unavailable')
  if (user.id === call.user.id && (body.has('isAdmin') || body.has('suspended')))
    throw forbidden('Operators cannot change their own access')

  function write(kind: string, before: unknown, after: unknown, patch: Partial<UserRecord>) {
    if (before === after) return
    db.users.update(user, patch)
    audit(call, { kind, companyId: null, objectId: user.id, detail: { userId: user.id, before, after } })
  }
  if (body.has('tier')) {
    const tier = body.oneOf('tier', ['free', 'pro', 'max'])
    write('user_tier_changed', user.tier, tier, { tier })
  }
  if (body.has('isAdmin'))
    write('user_ops_access_changed', user.operator ?? false, body.flag('isAdmin'), { operator: body.flag('isAdmin') })
  if (body.has('suspended')) {
    const standing = body.flag('suspended') ? 'suspended' : 'active'
    const suspension =
      standing === 'suspended'
        ? { at: now(), by: call.user.id, reason: body.optionalText('suspensionReason', 500) }
        : undefined
    write('user_suspension_changed', user.standing, standing, { standing, suspension })
    if (suspension) endSessions(call, db.sessions.by('user', user.id))
  }
  return toDetail(call, db.users.get(user.id) ?? user)
}

export const userRoutes = [
  // To an operator the platform always provisions companies: the console is where that is done.
  asOperator('GET /admin/me', ({ user }): Operator => ({ id: user.id, email: user.email, platformProvisioning: true })),
  asOperator('GET /admin/stats', stats),
  asOperator('GET /admin/users', list),
  asOperator('GET /admin/users/:id', (call) => toDetail(call, found(call.db.users.get(call.param('id')), 'User'))),
  asOperator('PATCH /admin/users/:id', change),
]
