export default {
  'auth.welcome': ['Welcome to Kovra', '欢迎来到珂沃'],
  'auth.signInToAccept': ['Sign in to accept this invite', '登录后即可接受邀请'],
} as const
