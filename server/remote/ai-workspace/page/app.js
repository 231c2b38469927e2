// A small stand-in for the workspace of an AI tool: threads, their pictures and files, and an upload.
import { addressOf, heavyRequest, tellParent } from './roads.js'

const around = parent.document.documentElement
const root = document.documentElement
const followTheme = () => root.classList.toggle('dark', around.classList.contains('dark'))
new MutationObserver(followTheme).observe(around, { attributeFilter: ['class'] })
followTheme()
root.lang = around.lang || 'en'

const TEXTS = {
  threads: ['线程', 'Threads'],
  none: ['这位员工还没有 AI 会话。', 'This digital employee has no AI sessions yet.'],
  takenOver: ['人工接管中', 'Taken over'],
  upload: ['上传文件', 'Upload a file'],
  download: ['下载', 'Download'],
  direct: ['经直连', 'Direct'],
  relay: ['经服务器', 'Through the server'],
  offline: ['员工电脑当前离线', 'The employee’s computer is offline'],
  ended: [
    '会话已结束。切换到别的标签再回来，就会重新连接。',
    'This session has ended. Switch to another tab and back to reconnect.',
  ],
}
const RETRY_MS = 3000
const text = (key) => TEXTS[key][root.lang.startsWith('zh') ? 0 : 1]

function element(tag, properties, ...children) {
  const made = Object.assign(document.createElement(tag), properties)
  made.append(...children.filter(Boolean))
  return made
}

const [nav, main] = document.body.children
const status = element('output')

/** Says in `note` which road the request took, or why it failed. */
async function noted(note, requesting) {
  try {
    const response = await requesting
    const road = response.headers.get('x-road')
    // Without the computer or a session the server answers itself.
    if (!response.ok)
      throw new Error(road ? (await response.json()).error : text(response.status === 503 ? 'offline' : 'ended'))
    Object.assign(note, { className: '', textContent: text(road) })
    return response
  } catch (error) {
    Object.assign(note, { className: 'failed', textContent: error.message })
    return null
  }
}

function attachment({ name, isPicture }, address) {
  const note = element('output')
  const picture = isPicture && element('img', { alt: name })
  // An ordinary request, which the service worker may take.
  if (picture)
    noted(note, fetch(address)).then(async (response) => {
      if (!response) return picture.remove()
      picture.onload = () => URL.revokeObjectURL(picture.src)
      picture.src = URL.createObjectURL(await response.blob())
    })

  async function download() {
    const response = await noted(note, heavyRequest('GET', address))
    if (!response) return
    const href = URL.createObjectURL(await response.blob())
    element('a', { href, download: name }).click()
    setTimeout(() => URL.revokeObjectURL(href), 5000)
  }
  const button = element('button', { ariaLabel: `${text('download')} ${name}`, onclick: download }, text('download'))
  return element('figure', {}, picture, element('figcaption', {}, element('b', {}, name), note, button))
}

function uploader(thread) {
  const picker = element('input', { type: 'file', hidden: true })
  const bar = element('progress', { hidden: true, ariaLabel: text('upload') })
  picker.onchange = async () => {
    const [file] = picker.files
    if (!file) return
    const address = addressOf('upload', { thread: thread.id, name: file.name, id: crypto.randomUUID() })
    const onProgress = (value) => Object.assign(bar, { hidden: false, value })
    const isSent = await noted(status, heavyRequest('POST', address, file, onProgress))
    bar.hidden = true
    picker.value = ''
    if (!isSent) return
    await show(thread.id)
    main.querySelector('article:last-child')?.scrollIntoView()
  }
  return element(
    'footer',
    {},
    picker,
    element('button', { onclick: () => picker.click() }, text('upload')),
    bar,
    status,
  )
}

/** Of several presses, only the last counts. */
let presses = 0

async function show(wantedId) {
  const press = ++presses
  const failure = element('p', { role: 'alert' })
  const response = await noted(failure, fetch(addressOf('threads')))
  if (press !== presses) return
  if (!response) {
    // An alert that is put there again would be read out again.
    if (main.textContent !== failure.textContent) main.replaceChildren(failure)
    // The computer may be away for a moment only.
    if (failure.textContent !== text('ended')) setTimeout(() => press === presses && show(wantedId), RETRY_MS)
    return
  }
  const { mode, opened, threads } = await response.json()
  const thread = threads.find(({ id }) => id === (wantedId ?? opened)) ?? threads[0]
  tellParent({ type: 'kovra_t3_location', threadId: thread?.id ?? '' })
  nav.hidden = !thread
  if (!thread) return main.replaceChildren(element('p', { className: 'none' }, text('none')))

  const hadFocus = nav.contains(document.activeElement)
  const tab = ({ id, title }) => element('button', { ariaCurrent: id === thread.id, onclick: () => show(id) }, title)
  nav.replaceChildren(element('h2', {}, text('threads')), ...threads.map(tab))
  if (hadFocus) nav.querySelector('[aria-current="true"]').focus()

  const entries = thread.entries.map(({ from, text, file }, entry) => {
    const attached = file && attachment(file, addressOf('file', { thread: thread.id, entry }))
    return element('article', { className: from }, text && element('p', {}, text), attached)
  })
  main.replaceChildren(
    element('h1', {}, thread.title, thread.isTakenOver && element('mark', {}, text('takenOver'))),
    element('section', { tabIndex: 0, ariaLabel: thread.title }, ...entries),
    mode === 'control' ? uploader(thread) : '',
  )
}

// A session that is not heard from lapses.
setInterval(() => fetch(addressOf('threads')).catch(() => {}), 60_000)

await show()
tellParent({ type: 'kovra_t3_ui_ready' })
