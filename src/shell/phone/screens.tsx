// The phone's own screens, each loaded when it is first shown.
import { lazyPage } from '../pages/lazy-pages'
import { PagePlaceholder } from '../pages/page-placeholder'

const missing = async () => () => <PagePlaceholder page={{ name: 'chat' }} />

export const MobileChatList = lazyPage(missing)
export const MobileChatView = lazyPage(missing)
export const MobileChatDetails = lazyPage(missing)
export const MobileParticipantProfile = lazyPage(missing)
export const MobileWhispersList = lazyPage<{ onSelect(pairId: string): void }>(missing)
export const MobileWhisperRoom = lazyPage<{ pairId: string; onBack(): void }>(missing)
export const MobileMePage = lazyPage(async () => (await import('../me/mobile-me-page')).MobileMePage)
