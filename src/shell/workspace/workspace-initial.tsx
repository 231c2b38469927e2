import { initialOf } from '@/core/rules/account/display-name'

export const WorkspaceInitial = ({ name = '' }: { name?: string }) => (
  <span className="kv-workspace-initial" aria-hidden>
    {initialOf(name) || '·'}
  </span>
)
