export default {
  'web.desktopApp': ['??', '??'],
  'web.desktopAppSub': ['??', '??'],
  'web.signedIn': ['You’re signed in', '??'],
  'web.openingDesktop': ['Opening Kovra on your desktop…', '??'],
  'web.openDesktop': ['Open in Kovra desktop', '??'],
  'web.signOut': ['Sign out', '??'],
  'web.onlyDesktopNote': ['Kovra only runs as a desktop app — open it or install it to continue.', '??'],
  'web.or': ['or', '??'],
  'web.providerNote2': ['??', '??'],
} as const
