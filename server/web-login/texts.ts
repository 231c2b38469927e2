// The example site's words, and the employee's.
import type { App } from '../app'
import { inLanguageOf } from '../company/language'

const english = {
  words: /\blogin\b/i,
  sliderWords: /\bslider\b/i,
  activity: 'opening the portal',
  site: {
    origin: 'https://portal.greenbean.example',
    title: 'Green Bean supplier portal',
    reason: 'My session has run out, so I can’t see this week’s shipments.',
  },
  signedIn: 'I’m in, thank you. Carrying on.',
  declined: 'All right, I’ll leave that site alone.',
  ways: { password: 'Password', sms: 'SMS code', qr: 'QR code' },
  headings: {
    password: 'Sign in with your password',
    captcha: 'One more check',
    sms: 'Sign in with a code',
    qr: 'Scan to sign in',
    slider: 'Drag the slider to continue',
  },
  account: 'Account',
  phone: 'Phone number',
  captcha: 'Digits in the picture',
  getCode: 'Get code',
  codeMail: 'Your sign-in code',
  wrongPassword: 'The account or the password is wrong.',
  wrongCaptcha: 'Those were not the digits. Try this picture.',
  wrongCode: 'That code is wrong or has run out.',
  noPhone: 'Enter your phone number first.',
  tooSoon: 'Wait a minute before asking for another code.',
}

const chinese: typeof english = {
  words: /\blogin\b|登录/i,
  sliderWords: /\bslider\b|滑块/i,
  activity: '打开卖家后台',
  site: { origin: 'https://seller.shop.example', title: '网店卖家后台', reason: '登录过期了，查不了今天的售后单。' },
  signedIn: '已经进去了，谢谢。我接着处理。',
  declined: '好的，这个网站我先不用了。',
  ways: { password: '密码登录', sms: '短信登录', qr: '扫码登录' },
  headings: {
    password: '密 码 登 录',
    captcha: '安全验证',
    sms: '短信登录',
    qr: '扫码登录',
    slider: '请拖动滑块完成验证',
  },
  account: '账 号',
  phone: '手机号',
  captcha: '图中的数字',
  getCode: '获取验证码',
  codeMail: '登录验证码',
  wrongPassword: '账号或密码不正确。',
  wrongCaptcha: '数字不对，请看新的图片再试一次。',
  wrongCode: '验证码不正确或已失效。',
  noPhone: '请先填写手机号。',
  tooSoon: '发送太频繁，请一分钟后再试。',
}

export type LoginTexts = typeof english

export const loginTextsOf = (app: App, companyId: string) => inLanguageOf(app, companyId, english, chinese)
