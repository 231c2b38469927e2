// Every feature flag, by who decides it.

export const AlwaysOnFlags = [
  'kovra_tvh_engine',
  'kovra_file_preview',
  'kovra_asset_center',
  'kovra_programs',
  'kovra_blueprints',
  'kovra_ui_shell',
  'kovra_reliable_wakes',
  'kovra_wake_ack',
  'kovra_board_permissions',
  'kovra_tool_enforcement',
  'kovra_document_permissions',
  'kovra_knowledge_review',
  'kovra_agent_access',
  'kovra_budgets',
  'kovra_org_model',
  'kovra_scoped_sessions',
  'kovra_work_control',
  'kovra_work_items',
] as const

/** Decided by the server from the company's contract and records. */
export const ContractDerivedFlags = [
  'kovra_managed_gateway',
  'kovra_knowledge_service',
  'kovra_connectors',
  'kovra_web_login',
] as const

/** Switched by operators, company by company. */
export const SwitchedFlags = [
  'kovra_addressed_wake_fallback',
  'kovra_test_data_cleanup',
  'kovra_self_serve_agents',
  'kovra_self_serve_computer_choice',
  'kovra_computer_migration',
  'kovra_direct_connectors',
  'kovra_handoff_requests',
  'kovra_sandbox_egress_gate',
  'kovra_text_originals',
  'kovra_knowledge_auto_document',
  'kovra_connector_guarded_write',
  'kovra_connector_guarded_write_computer',
  'kovra_connector_plain_http',
  'kovra_connector_computer',
  'kovra_vm_environments',
  'kovra_dedicated_computers',
  'kovra_multi_slot_desktop',
  'kovra_single_app_remote',
  'kovra_t3code_workspace',
  'kovra_computer_files',
  'kovra_macos_vms',
  'kovra_desktop_relay',
  'kovra_attachment_wake_debounce',
  'kovra_work_replay',
  'kovra_group_admin',
  'kovra_memory_console',
  'kovra_private_dm_memory',
  'kovra_private_dm_sessions',
  'kovra_memory_tidy',
  'kovra_live_call',
  'kovra_requirements',
  'kovra_employee_learning',
  'kovra_knowledge_chat_review',
  'kovra_live_call_billing',
  'kovra_memory_tidy_turns',
  'kovra_computer_offline_notice',
  'kovra_native_fast_mode',
  'kovra_attachment_grants',
  'kovra_attachment_localize',
  'kovra_phone',
  'kovra_phone_use',
  'kovra_codex_desktop',
  'kovra_wechat',
  'kovra_component_updates',
  'kovra_vm_admin_credentials',
  'kovra_multi_engine',
  'kovra_agent_document_scope',
  'kovra_project_visibility',
  'kovra_agent_chat_oversight',
] as const

export type DerivedFlag = (typeof ContractDerivedFlags)[number]
export type FeatureFlag = (typeof AlwaysOnFlags | typeof SwitchedFlags)[number] | DerivedFlag

/** Each gives employees a desktop with a browser, which a web login needs. */
export const DesktopFlags: readonly FeatureFlag[] = [
  'kovra_vm_environments',
  'kovra_dedicated_computers',
  'kovra_multi_slot_desktop',
]
