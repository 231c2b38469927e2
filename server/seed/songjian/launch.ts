import { type Chat, joined, type Line, poll, tool } from '../chat'
import { conversations } from '../handles'
import { at } from '../moment'
import { launchHistory } from './launch-history'

const opening = (): Line[] => [
  joined('17d 9:30', 'yan', 'lin'),
  joined('17d 9:30', 'qing', 'lin'),
  [
    '17d 9:34',
    'lin',
    '@all 春茶器这一批定了十二件，打样、拍摄、文案、定价都在这个群里说。进度看 board-launch。',
    { likes: { '🎉': ['zhou', 'chen', 'shen', 'gu'] } },
  ],
  ['17d 9:41', 'chen', '礼盒用天地盖还是抽屉盒？大家想到什么就回在这条下面。', { id: 'm-gift-box' }],
  ['17d 9:52', 'he', '抽屉盒运输时容易滑开，去年退过好几单。', { quotedMessageId: 'm-gift-box' }],
  [
    '17d 10:05',
    'lin',
    '',
    poll(
      '这一季的主色？',
      'single',
      { 青釉: ['lin', 'chen', 'gu'], 月白: ['shen', 'he'], 松烟: ['zhou'] },
      { expiresAt: at('16d 10:05'), closedAt: at('16d 10:05'), closedReason: 'expired' },
    ),
  ],
]

const lastDays = (): Line[] => [
  [
    '4d 9:12',
    'yan',
    '## 上新前还要做的事\n\n十二页的文案都齐了，剩下这些：\n\n- [x] 主图与细节图\n- [x] 尺寸、容量、克重\n- [ ] 包邮说明统一\n- [ ] 松烟急须补拍侧光\n\n### 时间\n\n1. 周三前改完页面\n2. 周四全员过一遍\n   - 手机和电脑各看一次\n   - ~~打印出来校对~~ *不用了*\n\n---\n\n> 口吻以 doc_tone 为准，商品编号统一写成 `SJ-T01` 这样。',
  ],
  ['4d 9:20', 'lin', '清楚 (yes) 检查的时间我放进日历了：ce-launch-check'],
  ['4d 10:02', 'shen', '盖碗的主图，用的是窗边的自然光。', { files: ['gaiwan'], likes: { '😍': ['lin', 'chen', 'he'] } }],
  ['4d 10:06', 'chen', '釉色很准。参考的是这篇吗？https://journal.example/celadon-light'],
  ['4d 10:08', 'shen', '对，还有我自己的笔记 https://notes.example/shen/side-light ，不过那个要登录。'],
  ['4d 11:30', 'chen', '就天地盖吧，里面加纸浆内托。', { quotedMessageId: 'm-gift-box' }],
  ['4d 11:42', 'lin', '同意，开盒的那一下也更好看。', { quotedMessageId: 'm-gift-box' }],
  ['4d 14:15', 'chen', '三件主推的定稿图，加上包装厂的报价。', { files: ['gaiwan', 'kyusu', 'pitcher', 'boxQuote'] }],
  ['4d 14:18', 'chen', '印刷用的底图比较大，单独发。', { files: ['printMaster'] }],
  ['4d 14:40', 'he', '这个价是含运的吧？', { quotedMessageId: 'm-withdrawn' }],
  ['4d 14:44', 'chen', '含的。'],
  [
    '4d 16:00',
    'chen',
    '',
    poll('腰封用哪种纸？', 'single', { 手揉宣: ['chen', 'shen', 'lin'], 原色牛皮: ['zhou', 'he', 'gu'] }, { closedAt: at('3d 9:00'), closedReason: 'closed' }),
  ],
  ['3d 9:05', 'lin', '打平了 😂 那就礼盒用宣纸，单件用牛皮。'],
  [
    '3d 10:20',
    'zhou',
    "老客预售的名单这样筛，@qing 帮我看看口径对不对：\n\n```sql\nSELECT customer_id, count(*) AS orders\nFROM orders\nWHERE paid_at >= now() - interval '18 months' AND NOT refunded\nGROUP BY customer_id\nHAVING count(*) >= 2;\n```",
  ],
  ['3d 10:22', 'qing', '', tool('run_query', '复购两次以上的客人', '返回 412 行，用时 0.3 秒', '完成', 'db')],
  [
    '3d 10:23',
    'qing',
    '口径没问题，一共 **412** 位。按去年的转化率估一下：\n\n| 客群 | 人数 | 转化率 | 预计订单 |\n|:--|--:|--:|--:|\n| 买过茶器 | 268 | 31% | 83 |\n| 只买过餐具 | 144 | 12% | 17 |\n\n```python\nexpected = sum(group.size * group.rate for group in groups)\nprint(round(expected))  # 100\n```',
    { likes: { '👍': ['zhou'] } },
  ],
  ['3d 10:31', 'qing', '', { kind: 'whisper-link', whisperLink: { pair: ['qing', 'yan'], snippet: '页面上的价格我按成本表又对了一遍，有一处要改', count: 5 } }],
  [
    '3d 15:10',
    'yan',
    '预售的流程画出来是这样：\n\n```mermaid\nflowchart LR\n  A[发短信] --> B[老客预订]\n  B --> C{有现货?}\n  C -->|有| D[上新当天发]\n  C -->|没有| E[排下一窑]\n```',
  ],
  ['3d 15:24', 'zhou', '我补一个退款的：\n\n```mermaid\nflowchart LR\n  A[申请退款] --> {发货了吗\n```'],
  ['3d 15:25', 'zhou', '括号没写完 (facepalm) 算了，没发货的直接退。'],
  ['2d 9:40', 'gu', '急须下一窑还能出四十把，再多就得等二号窑修好。'],
  ['2d 9:46', 'lin', '够了。探头的事在 card-probe 里跟，别在这儿刷掉了。'],
  ['2d 11:05', 'he', '快递的新价目在这：https://post.example/rates 他们的对接人 @xiaowang 还没进群，有事先找我。'],
  ['2d 11:20', 'zhou', '看到了，偏远地区涨得不少。#4 说的礼盒重量也要算进去，我改一下规则。'],
  ['2d 14:30', 'shen', '@lin 急须正面光下太黑了，看不出松烟的层次，我想补一组侧光：card-side-light', { files: ['kyusu'] }],
  ['2d 14:36', 'lin', '补吧，来得及。', { likes: { '🙏': ['shen'] } }],
  ['2d 16:12', 'yan', '', tool('read_design', '首页横幅 · 第 3 版', '标题 14 个字，手机上会折成三行', '完成', 'figma')],
  ['2d 16:13', 'yan', '横幅的标题太长了，我缩成“**新茶未到，器先备好**”。[排版规范](https://journal.example/type)里建议不超过十个字。'],
  ['1d 10:00', 'lin', '', poll('上新当天谁能来直播间？', 'multi', { 上午讲器形: ['chen', 'gu'], 下午泡茶演示: ['chen', 'shen'], 晚上答疑: ['zhou'] })],
  [
    '1d 15:30',
    'zhou',
    '',
    poll('包邮门槛定多少？', 'single', { '满 99 元': ['he'], '满 199 元': ['zhou', 'chen', 'gu', 'shen'], '满 299 元': [] }, { expiresAt: at('-48h') }),
  ],
  ['1d 17:20', 'chen', '老客短信的初稿放在 doc_presale 了，明天再润一遍。'],
  ['28m', 'chen', '十二件的尺寸和克重都核过了，青釉盖碗以今天这张表为准。', { files: ['sizes'] }],
  [
    '16m',
    'zhou',
    '包邮规则改好了，偏远地区单独算。@yan 帮我对一下详情页的说法。\n\n```ts\nconst free = total >= 199 && !remote.has(province)\nreturn free ? 0 : rate(province, weight)\n```',
    { id: 'm-shipping', likes: { '👍': ['lin', 'chen'], '🔥': ['he'] } },
  ],
  ['14m', 'yan', '', tool('read_pages', '春茶器详情页', '12 页已读，3 页还写着“全国包邮”', '完成')],
  ['9m', 'lin', '页面上写“满 199 元包邮”就好，偏远地区放到小字里。', { quotedMessageId: 'm-shipping' }],
  ['4m', 'yan', '好，三页一起改：\n\n1. 青釉盖碗，已改\n2. 竹节公道杯，已改\n3. 松烟急须，等侧光图到了一起换'],
]

export const launchChat = (): Chat => ({
  id: conversations.launch,
  title: '春茶器上新',
  topic: '十二件茶器，下周五上架',
  projectId: 'p-spring',
  members: ['lin', 'zhou', 'yan', 'chen', 'shen', 'he', 'gu', 'qing'],
  marks: { lin: { pinned: true }, zhou: { pinned: true, unread: 3 } },
  lines: [...opening(), ...launchHistory(), ...lastDays()],
})
