// The programs that templates may ask for. The list ships with the product.
import type { LocalProgram } from '@/core/api/platform/computers'

export type Program = Omit<LocalProgram, 'templates' | 'computers'>

/** A program that the platform delivers, with what a release of it must say about itself. */
export interface Component extends Program {
  identity: { bundleId: string; teamId: string; tools: string[] }
}

const signed = { distribution: 'component' as const, license: '珂沃专有', credential: 'none', platforms: ['darwin'] }

export const COMPONENTS: Component[] = [
  {
    ...signed,
    id: 'kovra-wechat',
    name: '珂沃微信',
    description: '让数字员工在 Mac 上读取和发送微信消息。',
    macosApp: '珂沃微信.app',
    identity: { bundleId: 'example.kovra.wechat', teamId: 'KV0RA12345', tools: ['list_chats', 'read_chat', 'send'] },
  },
  {
    ...signed,
    id: 'kovra-phone',
    name: '珂沃电话',
    description: '让数字员工通过 Mac 接打电话。',
    macosApp: '珂沃电话.app',
    identity: { bundleId: 'example.kovra.phone', teamId: 'KV0RA12345', tools: ['dial', 'answer', 'hang_up'] },
  },
]

// biome-ignore format: one a line
export const PROGRAMS: Program[] = [
  { id: 'git', name: 'Git', bin: 'git', description: '拉取代码、提交和推送。', license: 'GPL-2.0', credential: 'parameterized', distribution: 'system' },
  { id: 'python', name: 'Python', bin: 'python3', description: '处理表格，运行脚本。', license: 'PSF-2.0', credential: 'none', distribution: 'system' },
  { id: 'ffmpeg', name: 'FFmpeg', bin: 'ffmpeg', description: '转换和剪辑音视频。', license: 'LGPL-2.1', credential: 'none', distribution: 'system' },
  { id: 'pandoc', name: 'Pandoc', bin: 'pandoc', description: '在各种文档格式之间转换。', license: 'GPL-2.0', credential: 'none', distribution: 'runtime_pack' },
  ...COMPONENTS.map(({ identity, ...program }) => program),
]

export const componentNamed = (id: string) => COMPONENTS.find((each) => each.id === id)
