import { lookUp } from '../values'

const TOOL_LABEL_KEYS = {
  bash: 'tool.bash',
  web: 'tool.web',
  browser: 'tool.browser',
  image: 'tool.image',
  memory: 'tool.memory',
  phone: 'tool.phone',
  wechat: 'conn.ch.wechat',
} as const

type ToolKey = (typeof TOOL_LABEL_KEYS)[keyof typeof TOOL_LABEL_KEYS]

/** A tool that has no name of its own goes by its id. */
export function toolLabel(tool: string, t: (key: ToolKey) => string): string {
  const key = lookUp(TOOL_LABEL_KEYS, tool)
  return key ? t(key) : tool
}
