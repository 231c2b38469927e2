export default {
  'auth.welcome': ['??', '??'],
  'auth.signInToAccept': ['Sign in to accept this invite', '??'],
} as const
