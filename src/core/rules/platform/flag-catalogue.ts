import type { FlagValues } from '../../api/platform/companies'
import { AlwaysOnFlags, ContractDerivedFlags, type FeatureFlag, SwitchedFlags } from '../company/flags'
import { isOneOf, lookUp } from '../values'

type Keys = readonly FeatureFlag[]

const FlagGroups: readonly { title: string; keys: Keys }[] = [
  { title: '基础', keys: ['kovra_self_serve_agents', 'kovra_self_serve_computer_choice', 'kovra_computer_migration'] },
  {
    title: '工作控制与派工',
    keys: [
      'kovra_addressed_wake_fallback',
      'kovra_attachment_wake_debounce',
      'kovra_work_replay',
      'kovra_group_admin',
      'kovra_memory_console',
      'kovra_memory_tidy',
      'kovra_memory_tidy_turns',
      'kovra_private_dm_memory',
      'kovra_private_dm_sessions',
      'kovra_agent_chat_oversight',
      'kovra_live_call',
      'kovra_requirements',
      'kovra_live_call_billing',
      'kovra_employee_learning',
    ],
  },
  {
    title: '知识与组织',
    keys: [
      'kovra_knowledge_chat_review',
      'kovra_knowledge_auto_document',
      'kovra_agent_document_scope',
      'kovra_project_visibility',
    ],
  },
  {
    title: '企业连接',
    keys: [
      'kovra_direct_connectors',
      'kovra_handoff_requests',
      'kovra_connector_plain_http',
      'kovra_connector_computer',
      'kovra_connector_guarded_write',
      'kovra_connector_guarded_write_computer',
      'kovra_text_originals',
    ],
  },
  {
    title: '电脑与安全',
    keys: [
      'kovra_vm_environments',
      'kovra_macos_vms',
      'kovra_vm_admin_credentials',
      'kovra_dedicated_computers',
      'kovra_multi_slot_desktop',
      'kovra_single_app_remote',
      'kovra_t3code_workspace',
      'kovra_computer_files',
      'kovra_codex_desktop',
      'kovra_desktop_relay',
      'kovra_wechat',
      'kovra_phone',
      'kovra_phone_use',
      'kovra_component_updates',
      'kovra_multi_engine',
      'kovra_native_fast_mode',
      'kovra_computer_offline_notice',
      'kovra_attachment_grants',
      'kovra_attachment_localize',
      'kovra_test_data_cleanup',
      'kovra_sandbox_egress_gate',
    ],
  },
]

/** Soft: the console warns, and offers to switch them on too. */
const FlagDependencies: Record<string, Keys> = {
  kovra_connector_guarded_write_computer: ['kovra_connector_guarded_write', 'kovra_connector_computer'],
  kovra_macos_vms: ['kovra_vm_environments'],
  kovra_codex_desktop: ['kovra_dedicated_computers'],
  kovra_vm_admin_credentials: ['kovra_vm_environments', 'kovra_macos_vms'],
  kovra_private_dm_sessions: ['kovra_private_dm_memory'],
  kovra_memory_tidy_turns: ['kovra_memory_tidy'],
  kovra_requirements: ['kovra_live_call'],
  kovra_live_call_billing: ['kovra_live_call'],
  kovra_self_serve_computer_choice: ['kovra_self_serve_agents'],
}

/** Hard: the switch can't be turned on without it. */
export const FlagPrerequisites: Record<string, FeatureFlag> = {
  kovra_self_serve_computer_choice: 'kovra_self_serve_agents',
}

export const ExperimentalFlags: Keys = [
  'kovra_addressed_wake_fallback',
  'kovra_macos_vms',
  'kovra_multi_slot_desktop',
  'kovra_single_app_remote',
  'kovra_t3code_workspace',
  'kovra_computer_files',
  'kovra_codex_desktop',
  'kovra_memory_tidy_turns',
  'kovra_live_call',
  'kovra_requirements',
  'kovra_live_call_billing',
  'kovra_employee_learning',
  'kovra_knowledge_chat_review',
  'kovra_direct_connectors',
]

export const RiskyFlags: Keys = ['kovra_connector_plain_http', 'kovra_desktop_relay']

const StandardPlanFlags: Keys = [
  'kovra_attachment_wake_debounce',
  'kovra_work_replay',
  'kovra_group_admin',
  'kovra_memory_console',
  'kovra_memory_tidy',
  'kovra_computer_offline_notice',
  'kovra_attachment_grants',
]

export interface DeliveryPlan {
  key: string
  label: string
  description: string
  /** A plan only switches on. */
  flags: Keys
}

const BASIC: DeliveryPlan = {
  key: 'basic',
  label: '基础交付',
  description:
    '不额外打开开关（平台模型、知识服务、企业连接由合同、知识库绑定与已建连接决定；工作项、会话隔离已是所有企业都有的）。',
  flags: [],
}
export const STANDARD_PLAN: DeliveryPlan = {
  key: 'standard',
  label: '标准交付',
  description:
    '基础交付之上，打开连发附件稍后唤醒、工作回放、群主管理群、员工记忆管理、员工记忆整理、电脑离线通知管理员、附件只认本企业上传的文件。只开不关。',
  flags: StandardPlanFlags,
}

/** From the fewest flags to the most. */
export const DeliveryPlans = [BASIC, STANDARD_PLAN]
const PlanManagedFlags = DeliveryPlans.flatMap(({ flags }) => flags)

export const NewCompanyFlagDefaults: FlagValues = {
  kovra_multi_engine: true,
  kovra_private_dm_memory: true,
  kovra_private_dm_sessions: true,
  kovra_vm_environments: false,
  kovra_macos_vms: false,
  kovra_vm_admin_credentials: false,
  kovra_dedicated_computers: false,
  kovra_multi_slot_desktop: false,
  kovra_codex_desktop: false,
  kovra_desktop_relay: false,
  kovra_self_serve_agents: false,
  kovra_self_serve_computer_choice: false,
  kovra_computer_migration: false,
  kovra_memory_tidy_turns: false,
  kovra_live_call: false,
  kovra_requirements: false,
  kovra_live_call_billing: false,
  kovra_employee_learning: false,
  kovra_knowledge_chat_review: false,
  kovra_direct_connectors: false,
  kovra_agent_chat_oversight: false,
  kovra_handoff_requests: false,
}

export const planMissingFlags = (plan: DeliveryPlan, values: FlagValues): FlagValues =>
  Object.fromEntries(plan.flags.filter((key) => !values[key]).map((key) => [key, true]))

export const newCompanyFlags = (plan: DeliveryPlan) => ({ ...NewCompanyFlagDefaults, ...planMissingFlags(plan, {}) })

export const withoutPlanFlags = <Value>(choices: Record<string, Value>) =>
  Object.fromEntries(Object.entries(choices).filter(([key]) => !isOneOf(PlanManagedFlags, key)))

export const matchingDeliveryPlan = (values: FlagValues) =>
  DeliveryPlans.findLast(({ flags }) => flags.every((key) => values[key])) ?? BASIC

export const unmetDependencies = (key: string, values: FlagValues) =>
  (lookUp(FlagDependencies, key) ?? []).filter((needed) => !values[needed])

export const dependentFlagsOn = (key: string, values: FlagValues) =>
  Object.entries(FlagDependencies)
    .filter(([other, needs]) => values[other] && isOneOf(needs, key))
    .map(([other]) => other)

export function missingPrerequisite(key: string, values: FlagValues): FeatureFlag | undefined {
  const needed = lookUp(FlagPrerequisites, key)
  return needed && !values[needed] ? needed : undefined
}

/** Keys that a newer server knows come last. */
export function groupFlagsForPanel(flags: FlagValues): { title: string; keys: string[] }[] {
  const known = [...SwitchedFlags, ...AlwaysOnFlags, ...ContractDerivedFlags]
  return [
    ...FlagGroups.map(({ title, keys }) => ({ title, keys: keys.filter((key) => key in flags) })),
    { title: '其他', keys: Object.keys(flags).filter((key) => !isOneOf(known, key)) },
  ].filter(({ keys }) => keys.length > 0)
}
