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

/** Switched by operators, company by company, whose console lists them in this order and by these names. */
export const FlagLabels = {
  kovra_addressed_wake_fallback: '点名唤醒兜底',
  kovra_test_data_cleanup: '内部测试数据清理',
  kovra_self_serve_agents: '企业自建员工',
  kovra_self_serve_computer_choice: '自建员工选电脑',
  kovra_computer_migration: '换电脑时迁移员工数据',
  kovra_direct_connectors: '通用员工直绑企业连接',
  kovra_handoff_requests: '请人录入连接账号（办理卡）',
  kovra_sandbox_egress_gate: '员工沙箱出站限制',
  kovra_text_originals: '文字消息作原件',
  kovra_knowledge_auto_document: '发布的知识自动生成文档',
  kovra_connector_guarded_write: '确认后保存企业系统草稿',
  kovra_connector_guarded_write_computer: '员工电脑执行受审草稿保存',
  kovra_connector_plain_http: '企业系统允许 HTTP',
  kovra_connector_computer: '企业系统在员工电脑上执行',
  kovra_vm_environments: '员工虚拟机',
  kovra_dedicated_computers: '员工专用电脑',
  kovra_multi_slot_desktop: 'Linux 多工位桌面',
  kovra_single_app_remote: '单应用远程视图',
  kovra_t3code_workspace: '结构化 AI 会话工作台',
  kovra_computer_files: '员工工作电脑大文件传输',
  kovra_macos_vms: 'macOS 虚拟机',
  kovra_desktop_relay: '员工桌面服务器中转',
  kovra_attachment_wake_debounce: '连发附件稍后唤醒',
  kovra_work_replay: '工作回放',
  kovra_group_admin: '群主管理群',
  kovra_memory_console: '员工记忆管理',
  kovra_private_dm_memory: '私聊私密记忆',
  kovra_private_dm_sessions: '私聊单独会话',
  kovra_memory_tidy: '员工记忆整理',
  kovra_live_call: '与员工实时通话',
  kovra_requirements: '需求库',
  kovra_employee_learning: '岗位工作法',
  kovra_knowledge_chat_review: '聊天内审阅企业规则',
  kovra_live_call_billing: '通话与录音转写计费',
  kovra_memory_tidy_turns: '员工记忆自动整理',
  kovra_computer_offline_notice: '电脑离线提醒负责人',
  kovra_native_fast_mode: 'Codex / Claude 快速模式',
  kovra_attachment_grants: '附件只认本企业上传的文件',
  kovra_attachment_localize: '员工电脑先把附件下载到本地',
  kovra_phone: '数字员工打电话（USB 话机板）',
  kovra_phone_use: '数字员工操作企业 iPhone（USB）',
  kovra_codex_desktop: 'Codex 专用电脑桌面',
  kovra_wechat: '微信电脑能力',
  kovra_component_updates: '组件自动更新',
  kovra_vm_admin_credentials: '虚拟机管理员凭据',
  kovra_multi_engine: '引擎开通管控',
  kovra_agent_document_scope: '员工只读本项目与公共文档',
  kovra_project_visibility: '项目可设为受限',
  kovra_agent_chat_oversight: '管理员查看数字员工沟通记录',
}

export const SwitchedFlags = Object.keys(FlagLabels) as SwitchedFlag[]

export type SwitchedFlag = keyof typeof FlagLabels
export type DerivedFlag = (typeof ContractDerivedFlags)[number]
export type FeatureFlag = (typeof AlwaysOnFlags)[number] | SwitchedFlag | DerivedFlag

/** Each gives employees a desktop with a browser, which a web login needs. */
export const DesktopFlags: readonly FeatureFlag[] = [
  'kovra_vm_environments',
  'kovra_dedicated_computers',
  'kovra_multi_slot_desktop',
]
