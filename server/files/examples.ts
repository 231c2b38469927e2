import { addChats } from '../seed/chat'
import { companies, conversations } from '../seed/handles'
import type { Examples } from '../seed/layers'

export const examples: Examples = {
  base: (app) =>
    addChats(app, companies.songjian, [
      {
        id: conversations.files,
        title: '资料存档',
        topic: '定稿的文件放这里',
        members: ['lin', 'chen', 'gu', 'shen'],
        lines: [
          [
            '24d 9:10',
            'gu',
            '窑房导出来的，最大的那个是全年的探头数据，得下载了看。',
            { files: ['kilnLog', 'readme', 'probeExport'] },
          ],
          ['24d 10:30', 'chen', '产品手册定稿了，十二件各一页。', { files: ['handbook', 'checklist'] }],
          ['24d 14:05', 'lin', '备货台账和银行导出的流水。', { files: ['ledger', 'statement'] }],
          [
            '24d 16:40',
            'shen',
            '短片剪好了。录音里最后那只声音发闷，是有暗裂的。',
            { files: ['glazeFilm', 'ringTest'] },
          ],
        ],
      },
    ]),
}
