export default {
  'fp.download': ['Download', '下载'],
  'fp.close': ['Close', '关闭'],
  'fp.loading': ['Opening…', '正在打开…'],
  'fp.failed': ["This file can't be previewed here. Download it to open.", '这个文件不能在这里预览，请下载后打开。'],
  'fp.tooLarge': ['This file is too large to preview here. Download it to open.', '文件太大，不在这里预览，下载后打开。'],
  'fp.sheetEmpty': ['This sheet is empty.', '这张工作表是空的。'],
  'fp.truncated': ['Only the first 200,000 rows and 256 columns are shown. Download the file to see the rest.', '只显示前 20 万行、256 列，完整内容请下载后查看。'],
  'fp.pdfTitle': ['PDF preview', 'PDF 预览'],
  'fp.hiddenRowsOne': [
    'This sheet has a filter or a hidden row in Excel; 1 row is hidden here too. Download it to clear the filter in Excel.',
    '这张工作表在 Excel 里设了筛选或隐藏行，这里同样隐藏了 1 行。要看全部内容，请下载后在 Excel 里清除筛选。',
  ],
  'fp.hiddenRows': [
    'This sheet has a filter or hidden rows in Excel; {n} rows are hidden here too. Download it to clear the filter in Excel.',
    '这张工作表在 Excel 里设了筛选或隐藏行，这里同样隐藏了 {n} 行。要看全部内容，请下载后在 Excel 里清除筛选。',
  ],
  'fp.openLocal': ['Open in desktop app', '用本机程序打开'],
  'fp.openSystem': ['Open in system viewer', '用系统查看器打开'],
  'fp.opening': ['Opening in your program…', '正在用本机程序打开…'],
  'fp.noApp': ['No program on this computer opens this file; downloading it instead.', '这台电脑上没有能打开它的程序，已改为下载。'],
  'fp.noAppHere': ['No program on this computer opens this file.', '这台电脑上没有能打开它的程序。'],
  'fp.openFailed': ["Couldn't open it. Download it and try again.", '打开失败，请下载后再试。'],
} as const
