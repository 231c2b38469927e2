export default {
  'download.forMac': ['Download for macOS', '下载 macOS 版'],
  'download.forWindows': ['Download for Windows', '??'],
  'download.generic': ['Download Kovra', '??'],
} as const
