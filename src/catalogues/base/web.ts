export default {
  'web.desktopApp': ['Sign in to Kovra', '登录珂沃'],
  'web.desktopAppSub': ['Human + AI, achieve together', '人与 AI，珂沃以行'],
  'web.signedIn': ['You’re signed in', '已登录'],
  'web.openingDesktop': ['Opening Kovra on your desktop…', '正在打开珂沃桌面版…'],
  'web.openDesktop': ['Open in Kovra desktop', '在珂沃桌面版中打开'],
  'web.signOut': ['Sign out', '退出登录'],
  'web.onlyDesktopNote': ['Kovra only runs as a desktop app — open it or install it to continue.', '珂沃需要在桌面版中使用，请打开或安装后继续。'],
  'web.or': ['or', '或'],
  'web.providerNote2': ['We only use your email address to confirm it’s you.', '邮箱仅用于确认你的身份。'],
} as const
