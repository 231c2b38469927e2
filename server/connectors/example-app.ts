// A small remote MCP app on this server, so that one can be taken in without a network. It lists tools, and runs none.
import type { Tool } from '@modelcontextprotocol/sdk/types.js'
import { Refusal } from '../http/refusal'
import { open } from '../http/route'

export const EXAMPLE_APP_PATH = '/api/examples/mcp'

const tool = (name: string, title: string, description: string, parameters: string[], readOnlyHint = false): Tool => ({
  name,
  title,
  description,
  annotations: { readOnlyHint },
  inputSchema: { type: 'object', properties: Object.fromEntries(parameters.map((key) => [key, { type: 'string' }])) },
})

export const EXAMPLE_TOOLS = [
  tool('search_tickets', '搜索工单', '按关键词和状态查找售后工单。', ['query', 'status'], true),
  tool('get_ticket', '查看工单', '读取一张工单和它的处理记录。', ['id'], true),
  tool('update_ticket', '更新工单', '修改工单的状态或负责人。', ['id', 'status', 'assignee']),
  tool('send_reply', '回复客户', '把一条回复发给提交工单的客户。', ['id', 'text']),
  tool('refund_order', '退款', '为工单关联的订单发起退款。', ['id', 'amount']),
]

export const exampleAppRoute = open.waiting('POST /examples/mcp', async ({ bytes, header, origin }) => {
  if (header('authorization')?.startsWith('Bearer wrong')) throw new Refusal(401, 'The token is not accepted')
  const [{ Server }, { WebStandardStreamableHTTPServerTransport: Transport }, { ListToolsRequestSchema }] =
    await Promise.all([
      import('@modelcontextprotocol/sdk/server/index.js'),
      import('@modelcontextprotocol/sdk/server/webStandardStreamableHttp.js'),
      import('@modelcontextprotocol/sdk/types.js'),
    ])
  const server = new Server({ name: 'helpdesk', version: '1.0.0' }, { capabilities: { tools: {} } })
  server.setRequestHandler(ListToolsRequestSchema, () => ({ tools: EXAMPLE_TOOLS }))
  const transport = new Transport({ enableJsonResponse: true })
  await server.connect(transport)
  const headers = { accept: header('accept') ?? '', 'content-type': header('content-type') ?? '' }
  try {
    return await transport.handleRequest(
      new Request(origin + EXAMPLE_APP_PATH, { method: 'POST', headers, body: bytes.toString() }),
    )
  } finally {
    await server.close()
  }
})
