export const WECHAT_OPERATIONS = ['query', 'export', 'send'] as const
export type WechatOperation = (typeof WECHAT_OPERATIONS)[number]
