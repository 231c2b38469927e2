export default {
  'download.forMac': ['Download for macOS', '下载 macOS 版'],
  'download.forWindows': ['Download for Windows', '下载 Windows 版'],
  'download.generic': ['Download Kovra', '下载珂沃桌面版'],
} as const
