import { isPart, partOwner } from './split-exports.ts'

const CHAT = /\/(message-list|composer-gates|rich-text-input)\.tsx$|\/use-composer\.ts$/
const DESKTOP = /\/(desktop-shell|dashboard-page|chat-page)\.tsx$/

/** The files from which all that stands on the way to the first message is imported. */
export const FIRST_LOAD_ROOTS = [/\/src\/main\.tsx$/, CHAT, DESKTOP]

export const chunkGroups = [
  // That way in three files, each with all that it imports. Left alone, the bundler cuts it into forty, which weigh a
  // tenth more and arrive one wave after another.
  { name: 'start', tags: ['$initial' as const], priority: 3 },
  { name: 'chat', test: CHAT, priority: 2 },
  { name: 'desktop', test: DESKTOP, priority: 1 },
  // What a split module has left over for several lazy pages stays together: otherwise each icon is a request.
  { debugName: 'rest', test: isPart, name: partOwner, minShareCount: 2 },
]
