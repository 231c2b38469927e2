// What a person chose about the chat's screens on this device.
import { oneOf } from '../rules/values'
import { readStored, writeStored } from '../storage'
import { createStore } from '../store'

const CHAT_LAYOUT_KEY = 'mirvox.chatLayout'

type ChatLayout = 'thread' | 'bubble'

export const useChatLayout = createStore<{ layout: ChatLayout; setLayout(layout: ChatLayout): void }>((set) => ({
  layout: readStored(CHAT_LAYOUT_KEY) === 'bubble' ? 'bubble' : 'thread',
  setLayout(layout) {
    set({ layout })
    writeStored(CHAT_LAYOUT_KEY, layout)
  },
}))

export const EMOJI_TAB_KEY = 'mirvox.composer.emojiTab'

export type EmojiTab = 'std' | 'skype'

export const storedEmojiTab = (): EmojiTab => (readStored(EMOJI_TAB_KEY) === 'skype' ? 'skype' : 'std')

export const PROJECT_PANEL_KEY = 'kovra.chat.projectPanel'
/** From this window width on, the mode "auto" shows the panel. */
export const PROJECT_PANEL_AUTO_WIDTH = 1600

type ProjectPanelMode = 'on' | 'off' | 'auto'

export const storedProjectPanelMode = (): ProjectPanelMode =>
  oneOf(['on', 'off'] as const, readStored(PROJECT_PANEL_KEY), 'auto')
