// What an employee leaves at the end of a run on a work item: a question, a request for approval, or a file.
import { markdownAsPlainText } from '@/core/format/excerpts'
import type { App } from '../app'
import { inLanguageOf } from '../company/language'
import type { EmployeeRecord } from '../employees/records'
import type { Script } from '../employees/script'
import { sampleKey } from '../files/sample-files'
import { newId } from '../ids'
import { askApproval } from '../inbox/approvals'
import { openTo } from '../messaging/access'
import { directChat, postMessage } from '../messaging/post'
import { cut } from '../messaging/views'
import { now } from '../time'
import { addComment, cardOf } from './cards'
import type { WorkItemRecord } from './records'

const PAUSES = [
  {
    status: 'waiting_input',
    words: /\b(ask|question)\b|先问|问我|提问/i,
    en: 'Before I go on: should I work from the latest version only, or compare it with the earlier ones too?',
    zh: '动手前想确认一下：只按最新一版来做，还是也要和之前的几版对照？',
  },
  {
    status: 'waiting_approval',
    words: /\bapprov(e|al)\b|审批|批准/i,
    en: 'Publish the result in the shop’s back office',
    zh: '把结果发布到商城后台',
  },
] as const

interface Pause {
  status: (typeof PAUSES)[number]['status']
  text: string
}

/** Each pause that the work's words call for is made once: the runs that were completed tell how many lie behind. */
export function firstPause(app: App, item: WorkItemRecord, prompt: string): Pause | undefined {
  const completed = app.db.runs.by('workItem', item.id).filter(({ status }) => status === 'completed').length
  const pause = PAUSES.filter(({ words }) => words.test(prompt))[completed]
  return (
    pause && {
      status: pause.status,
      text: inLanguageOf(app, item.companyId, pause.en, pause.zh),
    }
  )
}

export function ask(app: App, item: WorkItemRecord, employee: EmployeeRecord, { status, text }: Pause): void {
  if (status === 'waiting_approval') {
    const asker = { requesterId: employee.id, agentId: employee.id, workItemId: item.id }
    askApproval(app, 'tool_call', {
      companyId: item.companyId,
      subject: { connectionId: null },
      summary: text,
      ...asker,
    })
    return
  }
  const card = cardOf(app, item)
  addComment(app, card, employee.id, text)
  const message = card
    ? undefined
    : postMessage(app, directChat(app, item.companyId, item.createdBy, employee.id), {
        authorId: employee.id,
        body: text,
      })
  const asked = { text, askedBy: employee.id, askedAt: now(), messageId: message?.id }
  app.db.workItems.update(item, { question: { ...asked, answerVia: card ? 'card' : 'chat' } })
}

function writeReport(app: App, { companyId, title }: WorkItemRecord, ownerId: string, text: string): string {
  const bytes = Buffer.from(`# ${title}\n\n${text}\n`)
  const name = `${cut(title.replace(/[\s\\/:*?"<>|]+/g, ' '), 60).trim()}.md`
  const file = app.db.files.put({
    id: newId('file-'),
    companyId,
    ownerId,
    name,
    mime: 'text/markdown',
    size: bytes.length,
    stored: true,
  })
  app.vault.save(file, bytes)
  return file.id
}

/** The result is posted where the work came from, if the employee can write there; else to whoever asked for it. */
export function deliver(app: App, item: WorkItemRecord, employee: EmployeeRecord, { text = '', files }: Script): void {
  const { db } = app
  const { companyId } = item
  const conversation =
    openTo(app, db.messages.get(item.source?.id)?.conversationId, employee.id) ??
    directChat(app, companyId, item.createdBy, employee.id)
  const fileKeys = files?.map((name) => sampleKey(app, companyId, name)) ?? [writeReport(app, item, employee.id, text)]
  const message = postMessage(app, conversation, { authorId: employee.id, body: item.title, fileKeys })
  const made = { role: 'result', addedBy: employee.id, addedAt: now(), messageId: message.id } as const
  db.workItems.update(item, { files: [...item.files, ...fileKeys.map((key) => ({ key, ...made }))] })
  const comment = markdownAsPlainText(text)
  if (comment) addComment(app, cardOf(app, item), employee.id, comment)
}
