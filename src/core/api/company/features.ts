import type { ClientPolicy } from '../account/account'
import { get } from '../request'

/** The flags that screens test; the server may send more. */
export type FeatureFlag =
  | 'kovra_agent_chat_oversight'
  | 'kovra_computer_files'
  | 'kovra_connectors'
  | 'kovra_employee_learning'
  | 'kovra_group_admin'
  | 'kovra_handoff_requests'
  | 'kovra_knowledge_service'
  | 'kovra_live_call'
  | 'kovra_live_call_billing'
  | 'kovra_memory_console'
  | 'kovra_native_fast_mode'
  | 'kovra_phone'
  | 'kovra_private_dm_memory'
  | 'kovra_private_dm_sessions'
  | 'kovra_project_visibility'
  | 'kovra_requirements'
  | 'kovra_self_serve_agents'
  | 'kovra_self_serve_computer_choice'
  | 'kovra_t3code_workspace'
  | 'kovra_wechat'
  | 'kovra_work_replay'

export interface CompanyFeatures {
  role: string
  flags?: Record<string, boolean>
  /** The platform, not the company itself, provides its digital employees and computers. */
  platformProvisioning: boolean
}

export const featuresApi = {
  features: () => get<CompanyFeatures>('/kovra/features'),
  clientPolicy: () => get<ClientPolicy>('/kovra/client-policy'),
}
