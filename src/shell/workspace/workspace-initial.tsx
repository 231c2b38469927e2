import { initialOf } from '@/core/rules/display-name'

export const WorkspaceInitial = ({ name = '' }: { name?: string }) => (
  <span className="kv-workspace-initial" aria-hidden>
    {initialOf(name) || '·'}
  </span>
)
