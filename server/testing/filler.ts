import type { App } from '../app'
import { sampleKey } from '../files/sample-files'
import type { MessageDraft } from '../messaging/post'
import type { ConversationRecord } from '../messaging/records'
import { messagesOf } from '../messaging/views'

const texts = [
  '好，我来跟。',
  'The second batch is out of the kiln, and the colour is even.',
  '十二件的尺寸和克重都核过了，**青釉盖碗**以今天这张表为准。偏远地区的运费单独算，放到小字里，页面上只写“满 199 元包邮”。',
  'Three things for tomorrow:\n\n1. Count the boxes\n2. Check the `SJ-2041` label\n3. Call the warehouse',
  '收到 👍',
  '```ts\nconst free = total >= 199 && !remote.has(province)\nreturn free ? 0 : rate(province, weight)\n```',
  '| 品名 | 数量 |\n|---|--:|\n| 青釉盖碗 | 120 |\n| 松烟急须 | 60 |',
  '> Light from the side shows the glaze best.\n\nAgreed, I will shoot it again. See https://example.com/side-light',
]

export const mixedText = (index: number) => texts[index % texts.length]

/** What a long history looks like: short and long texts, code, tables, quotes, reactions and pictures. */
export function mixedMessage(app: App, conversation: ConversationRecord, index: number): Partial<MessageDraft> {
  const users = conversation.members.slice(0, 2)
  return {
    body: `No. ${index + 1}\n${mixedText(index)}`,
    quotedMessageId: index % 13 === 12 ? messagesOf(app, conversation).at(-5)?.id : undefined,
    reactions: index % 11 === 10 ? [{ emoji: '👍', count: users.length, users }] : undefined,
    fileKeys: index % 37 === 36 ? [sampleKey(app, conversation.companyId, 'gaiwan')] : undefined,
  }
}
