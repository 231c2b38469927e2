// The phone's own screens, each loaded when it is first shown. Only the list of chats comes with the shell.
import { lazyPage } from '../pages/lazy-pages'

export const MobileChatView = lazyPage(async () => (await import('@/messaging/phone/mobile-chat-view')).MobileChatView)
export const MobileChatDetails = lazyPage(
  async () => (await import('@/messaging/phone/mobile-chat-details')).MobileChatDetails,
)
export const MobileParticipantProfile = lazyPage(
  async () => (await import('@/messaging/phone/mobile-participant-profile')).MobileParticipantProfile,
)
export const MobileWhispersList = lazyPage(
  async () => (await import('@/messaging/whispers/mobile-whispers-list')).MobileWhispersList,
)
export const MobileWhisperRoom = lazyPage(
  async () => (await import('@/messaging/whispers/mobile-whisper-room')).MobileWhisperRoom,
)
export const MobileMePage = lazyPage(async () => (await import('../me/mobile-me-page')).MobileMePage)
export const OpenThread = lazyPage(async () => (await import('@/messaging/page/panels/thread-panel')).OpenThread)
