import { type Chat, direct, failedRun, tool } from '../chat'
import { conversations as ids } from '../handles'
import { at } from '../moment'

const call = () => ({
  kind: 'live_call',
  liveCall: {
    id: 'call-tone',
    conversationId: ids.withWriter,
    agentId: 'yan',
    state: 'ended',
    startedBy: 'lin',
    startedAt: at('2d 15:10'),
    connectedAt: at('2d 15:10'),
    durationMs: 252_000,
    turnCount: 14,
    endReason: 'hangup',
    online: false,
    scene: null,
  },
})

export const directChats = (): Chat[] => [
  direct(
    ids.withBookkeeper,
    ['lin', 'qing'],
    [
      ['1d 17:32', 'lin', '上个月的账明天上午能对完吗？周会要用。'],
      ['1d 17:33', 'qing', '可以。小程序和门店已经对平，还剩网店的 214 笔，今晚跑完。'],
      ['14m', 'qing', '', tool('query_ledger', '上月 · 三个渠道', '订单 1,286 笔，到账 1,283 笔相符\n差异 3 笔，合计 -1,332.81 元', '完成', 'db')],
      [
        '12m',
        'qing',
        '上月对账差 3 笔，已标在表里：\n\n| 订单 | 差额 | 原因 |\n|---|--:|---|\n| SJ-20418 | -2.81 | 手续费未入账 |\n| SJ-20533 | -1,280.00 | 跨月到账 |\n| SJ-20607 | -50.00 | 部分退款未登记 |\n\n前两笔不用处理。第三笔要你确认：是按**售后补偿**记，还是冲减收入？',
        { files: ['differences'] },
      ],
    ],
    { lin: { pinned: true, unread: 2 } },
  ),
  direct(
    ids.withSteward,
    ['lin', 'guan'],
    [
      ['1d 8:58', 'lin', '这周有什么容易漏掉的？'],
      [
        '1d 8:59',
        'guan',
        '有两件：\n\n1. **二号窑的温控探头**停产了，顾师傅在问替代款，会影响下周的排期\n2. **包装盒**到了 300 套，还没人验收\n\n别的都在按计划走。',
      ],
      ['1d 9:01', 'lin', '好，包装盒让小满去看。'],
      ['1d 9:02', 'guan', '已经交给何小满了。有事随时叫我；想看看我能做什么，可以让我出一张**表格**、一段**代码**、一张**流程图**，或者发起**投票**。'],
    ],
  ),
  direct(
    ids.withWriter,
    ['lin', 'yan'],
    [
      ['2d 15:02', 'lin', '详情页的口吻我想再收一收，打个电话说吧。'],
      ['2d 15:10', 'yan', call()],
      [
        '2d 15:16',
        'yan',
        '电话里说的三点我记下了：\n\n- 不用“匠心”“臻品”这类词\n- 先说手感和用法，再说工艺\n- 每件不超过 120 字\n\n已经写进 doc_tone，以后都照这个来。',
        { likes: { '👍': ['lin'] } },
      ],
    ],
  ),
  direct(
    ids.withFailing,
    ['lin', 'zhu'],
    [
      ['4d 14:20', 'lin', '盖碗这张背景偏黄，帮我校一下。'],
      ['4d 14:23', 'zhu', '校好了，白平衡往冷调了 300K，釉色没有动。', { files: ['gaiwan'] }],
      ['1d 19:40', 'lin', '急须那张也照这样处理。'],
      ['1d 19:41', 'zhu', failedRun('摄影棚电脑不在线，这条消息没有处理。', { failureKind: 'startup' })],
      ['1d 19:45', 'lin', '不急，等沈默去棚里开机。'],
    ],
  ),
  direct(
    ids.withKilnMaster,
    ['lin', 'gu'],
    [
      ['2d 16:05', 'lin', '顾师傅，三号窑这回保温加了多久？'],
      ['2d 16:31', 'gu', '加了二十分钟，后天早上开窑看。'],
      ['46m', 'gu', '', { files: ['glazes'] }],
      ['45m', 'gu', '上排左边两片是这一窑的。'],
      ['43m', 'gu', '三号窑开了，颜色比上回匀'],
    ],
    { lin: { unread: 3 } },
  ),
  direct(
    ids.withAdmin,
    ['lin', 'zhou'],
    [
      ['1d 11:12', 'lin', '新疆、西藏的运费是不是还按去年的算？'],
      ['1d 11:15', 'zhou', '是，快递那边上个月调过价，首重涨了 3 块。'],
      ['1d 11:16', 'lin', '那上新之前一起改掉吧。', { likes: { '👌': ['zhou'] } }],
      ['1d 11:20', 'zhou', '运费表我下午再核一遍'],
    ],
  ),
  direct(
    ids.withMember,
    ['lin', 'he'],
    [
      ['3d 10:40', 'lin', '月白品茗杯还剩多少？预售想搭着送。'],
      ['3d 10:52', 'he', '系统里是 86 只，不过有一箱还没拆。'],
      ['3d 10:53', 'he', '好，我和仓库确认一下'],
    ],
  ),
  direct('c-lin-shen', ['lin', 'shen'], [['3d 9:35', 'shen', '釉色样片拍好了，你看看偏不偏', { files: ['glazes'] }]]),
  direct(
    'c-zhou-yan',
    ['zhou', 'yan'],
    [
      ['1d 16:10', 'zhou', '运费说明那一段，手机上会不会太长？'],
      ['1d 16:11', 'yan', '现在是四行。我把偏远地区挪到小字里，正文就只剩一行了。'],
    ],
  ),
  direct(
    ids.memberWithGated,
    ['he', 'shi'],
    [
      ['25d 10:02', 'he', '气泡膜快用完了，帮我再订十卷。'],
      ['25d 10:04', 'shi', '订好了，后天到，单价和上次一样。'],
    ],
  ),
  direct(
    ids.memberWithGatedPending,
    ['he', 'you'],
    [
      ['26d 15:20', 'he', '退回来的那只盖碗是哪一窑的？'],
      ['26d 15:21', 'you', '看底款是二号窑第 31 窑，那一窑有 4 只口沿缩釉。'],
    ],
  ),
  direct(ids.memberWithGatedClosed, ['he', 'ledger'], [['28d 9:00', 'ledger', '上月工资条已经发到你的邮箱，有疑问请找周然。']]),
]
