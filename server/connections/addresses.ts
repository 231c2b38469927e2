import { BlockList, isIP } from 'node:net'
import type { App } from '../app'
import { flagsOf } from '../company/flags'
import { invalid } from '../http/refusal'
import type { ConnectionRecord } from './records'

const INTERNAL = new BlockList()
// biome-ignore format: a table
for (const network of ['0.0.0.0/8', '10.0.0.0/8', '100.64.0.0/10', '127.0.0.0/8', '169.254.0.0/16', '172.16.0.0/12', '192.168.0.0/16', '::/127', 'fc00::/7', 'fe80::/10']) {
  const [address = '', prefix] = network.split('/')
  INTERNAL.addSubnet(address, Number(prefix), address.includes(':') ? 'ipv6' : 'ipv4')
}

export function isInternal({ hostname }: Pick<URL, 'hostname'>): boolean {
  const host = hostname.replace(/^\[|[\].]$/g, '')
  const family = isIP(host)
  if (family) return INTERNAL.check(host, family === 6 ? 'ipv6' : 'ipv4')
  return !host.includes('.') || /\.(localhost|local|lan|internal)$/.test(host)
}

/** Inside the customer's own network, where only its computers call, there is no need for it. */
export const lacksEncryption = (app: App, { companyId, type }: ConnectionRecord, url: URL) =>
  url.protocol === 'http:' &&
  !isInternal(url) &&
  !(type === 'http' && flagsOf(app, companyId).kovra_connector_plain_http)

/** Credentials are sent there, so it must be reachable from where the calls run, and encrypted unless that is waived. */
export function checkAddress(app: App, connection: ConnectionRecord, address: string): void {
  const refused = (why: string) => invalid(why, 'invalid_address')
  const url = URL.parse(address)
  if (!url || !/^https?:$/.test(url.protocol) || url.username || url.password || url.search || url.hash)
    throw refused('地址必须是 https，不能带账号、令牌或查询参数。')
  if (connection.execution === 'server' && isInternal(url)) throw refused('服务端访问不到内网或本机地址。')
  if (lacksEncryption(app, connection, url))
    throw refused('公网地址必须是 https；企业系统要用 HTTP，先打开「企业系统允许 HTTP」开关。')
}
