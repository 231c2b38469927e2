import type { BaseKey } from '@/core/i18n'

export type Surface = 'desktop' | 'phone'

/** What both composers show, each in its own words. */
export const SURFACE_TEXTS = {
  desktop: {
    field: 'chat.composerAriaLabel',
    attach: 'chat.attachFile',
    mention: 'chat.mention',
    emoji: 'chat.emoji',
    std: 'chat.emojiStandard',
    skype: 'chat.emojiSkype',
    everyone: 'chat.everyone',
    everyoneHint: 'chat.everyoneHint',
    removeAttachment: 'chat.removeAttachment',
    uploading: 'chat.uploading',
    replyingTo: 'chat.replyingTo',
    replyLoading: 'chat.replyingToLoading',
    cancelReply: 'chat.cancelReply',
    cancelReplyHint: 'chat.cancelReplyEsc',
  },
  phone: {
    field: 'mobchat.composerAria',
    attach: 'mobchat.attachFile',
    mention: 'mobchat.mentionAria',
    emoji: 'mobchat.emojiAria',
    std: 'mobchat.emojiStd',
    skype: 'mobchat.emojiSkype',
    everyone: 'mobchat.everyone',
    everyoneHint: 'mobchat.notifyAll',
    removeAttachment: 'mobchat.removeAttachment',
    uploading: 'mobchat.uploading',
    replyingTo: 'mobchat.replyingTo',
    replyLoading: 'mobchat.replyLoading',
    cancelReply: 'mobchat.cancelReply',
    cancelReplyHint: 'mobchat.cancelReply',
  },
} as const satisfies Record<Surface, Record<string, BaseKey>>
