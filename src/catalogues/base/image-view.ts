export default {
  'imageView.zoomOut': ['Zoom out (−)', '缩小（−）'],
  'imageView.zoomIn': ['Zoom in (+)', '放大（+）'],
  'imageView.reset': ['Reset (0)', '重置（0）'],
  'imageView.copyImage': ['Copy image', '复制图片'],
  'imageView.download': ['Download', '下载'],
  'imageView.close': ['Close (Esc)', '关闭（Esc）'],
  'imageView.downloaded': ['Downloaded', '已下载'],
  'imageView.copied': ['Copied', '已复制'],
  'imageView.copiedUrl': ['Copied URL', '已复制图片链接'],
  'imageView.copyFailed': ['Copy failed', '复制失败'],
  'imageView.downloadFailed': ['Download failed', '下载失败'],
  'imageView.fileFallback': ['image', '图片'],
} as const
