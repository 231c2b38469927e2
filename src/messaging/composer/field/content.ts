// From a text to the field's content. The nodes are made by hand: React must never redraw what is being edited.
import type { ParticipantKind } from '@/core/api/company/participants'
import { appendTextWithBreaks } from '@/core/device/editable'
import { emoticonByKey, emoticonByShortcode, INLINE_EMOTICON_PX } from '@/core/text/emoticons'
import { MENTION_OR_EMOTICON_PATTERN } from '@/core/text/mentions'
import { safeHref } from '@/core/text/safe-href'
import { emoticonSpriteStyle } from '@/ui/emoji/animated-emoji'

interface MentionedPerson {
  name: string
  initial: string
  kind: ParticipantKind
  avatarBg?: string
  avatarUrl?: string | null
}

export type MentionResolver = (id: string) => MentionedPerson | undefined

export const EVERYONE_ID = 'all'
export const EVERYONE_PICTURE = '/everyone.png'
const EVERYONE: MentionedPerson = { name: EVERYONE_ID, initial: 'A', kind: 'human', avatarUrl: EVERYONE_PICTURE }

function createAtom(className: string, title: string): HTMLElement {
  return Object.assign(document.createElement('span'), { className, title, contentEditable: 'false' })
}

function createDisc({ initial, avatarBg, avatarUrl }: MentionedPerson): HTMLElement {
  const disc = Object.assign(document.createElement('span'), { className: 'kv-avatar', ariaHidden: 'true' })
  const src = safeHref(avatarUrl)
  if (avatarBg) disc.style.setProperty('--c', avatarBg)
  if (src) disc.append(Object.assign(document.createElement('img'), { src, alt: '', draggable: false }))
  else disc.dataset.initial = [...initial][0] ?? ''
  return disc
}

function createMentionChipElement(id: string, person: MentionedPerson): HTMLElement {
  const chip = createAtom('kv-mention-chip', `@${person.name}`)
  Object.assign(chip.dataset, { mentionId: id, kind: person.kind })
  chip.append(createDisc(person), `@${person.name}`)
  return chip
}

/** It stands for the shortcode as it was written, or pasted code would change: "f(pi)" to "f(pizza)". */
export function createEmoticonElement(key: string, written?: string): HTMLElement {
  const { label = key, frames = 1, shortcodes = [`(${key})`] } = emoticonByKey(key) ?? {}
  const picture = Object.assign(createAtom('skype-emoji-anim', label), { role: 'img', ariaLabel: shortcodes[0] })
  Object.assign(picture.dataset, { skypeEmoji: key, skypeFrames: frames, shortcode: written ?? shortcodes[0] })
  for (const [name, value] of Object.entries(emoticonSpriteStyle(key, frames, INLINE_EMOTICON_PX))) {
    if (name.startsWith('--')) picture.style.setProperty(name, String(value))
  }
  // Unseen, but the caret would pass over an element without any text.
  picture.append('\u00A0')
  return picture
}

function atomFor(written: string, id: string | undefined, resolveMention: MentionResolver) {
  if (id) {
    const person = id === EVERYONE_ID ? EVERYONE : resolveMention(id)
    return person && createMentionChipElement(id, person)
  }
  const emoticon = emoticonByShortcode(written)
  return emoticon && createEmoticonElement(emoticon.key, written)
}

export function renderEditableText(parent: ParentNode, text: string, resolveMention: MentionResolver): void {
  parent.replaceChildren()
  let position = 0
  for (const { 0: written, 1: id, index } of text.matchAll(MENTION_OR_EMOTICON_PATTERN)) {
    const atom = atomFor(written, id, resolveMention)
    if (!atom) continue
    appendTextWithBreaks(parent, text.slice(position, index))
    parent.append(atom)
    position = index + written.length
  }
  appendTextWithBreaks(parent, text.slice(position))
}
