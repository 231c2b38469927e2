import type { LinkPreview } from '@/core/api/chat/messages'
import type { SampleName } from '../files/samples/samples'

/** The pages that the example companies link to. */
export const previews = new Map<string, LinkPreview & { picture?: SampleName }>([
  [
    'https://journal.example/celadon-light',
    {
      siteName: '器物志',
      title: '青釉为什么在窗边最好看',
      description: '釉层里的细小气泡会把侧光散开。三种布光的对比，和一张可以照着摆的示意图。',
      picture: 'glazes',
    },
  ],
  [
    'https://post.example/rates',
    {
      siteName: '青鸟速运',
      title: '最新运费价目',
      description: '下月一日起，偏远地区首重上调 3 元，续重不变。易碎品加固免费。',
    },
  ],
])
