export default {
  'imageView.zoomOut': ['Zoom out (−)', '缩小（−）'],
  'imageView.zoomIn': ['??', '??'],
  'imageView.reset': ['Reset (0)', '重置（0）'],
  'imageView.copyImage': ['??', '??'],
  'imageView.download': ['??', '??'],
  'imageView.close': ['??', '??'],
  'imageView.downloaded': ['Downloaded', '??'],
  'imageView.copied': ['Copied', '??'],
  'imageView.copiedUrl': ['Copied URL', '??'],
  'imageView.copyFailed': ['Copy failed', '??'],
  'imageView.downloadFailed': ['Download failed', '??'],
  'imageView.fileFallback': ['??', '??'],
} as const
