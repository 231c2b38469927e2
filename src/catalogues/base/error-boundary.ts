export default {
  'errorBoundary.resetView': ['??', '??'],
  'errorBoundary.reload': ['??', '??'],
  'errorBoundary.somethingCracked': ['??', '??'],
  'errorBoundary.fallbackBody': ['??', '??'],
} as const
