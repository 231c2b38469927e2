import { type Chat, failedRun, joined, notice, tool } from '../chat'
import { conversations as ids, people } from '../handles'
import { at } from '../moment'

const shop = { agentId: 'mei', origin: 'https://seller.shop.example' }

const everyone = (): Chat => ({
  id: ids.everyone,
  title: '松间全员',
  topic: '通知和需要大家知道的事',
  members: ['lin', 'zhou', 'he', 'gu', 'chen', 'shen', 'guan', 'yan', 'qing', 'mei', 'shi', 'you'],
  lines: [
    ['40d 17:55', 'mo', '市集的盘点表交给管家了，谢谢大家这两个月的照顾。'],
    ['40d 18:00', 'mo', { kind: 'kicked', participantId: 'mo', actorId: 'lin' }],
    ['20d 17:40', 'lu', '今天是我在门店的最后一天，钥匙放在小满那儿了。以后回来喝茶 🍵', { likes: { '❤️': ['lin', 'he', 'gu', 'chen', 'zhou'] } }],
    ['20d 18:00', 'lu', { kind: 'left', participantId: 'lu' }],
    joined('19d 9:10', 'you', 'gu'),
    ['12d 14:02', 'qing', notice('wallet-exhausted:earlier', '企业积分已用完，青简暂停了工作。', { stale: true })],
    ['6d 9:15', 'mei', { kind: 'web_login', requestId: 'login-shop', ...shop, title: '网店卖家后台', reason: '登录过期了，查不了售后单。' }],
    ['6d 9:21', 'mei', { kind: 'web_login_done', requestId: 'login-shop', ...shop, by: 'zhou' }],
    ['5d 10:30', 'shi', '查快递月结账单需要一个账号，请周然填一下。', { handoffRequestId: 'handoff-post' }],
    ['5d 11:02', 'shi', notice('handoff_status', '周然已经填好“快递月结”的账号，连接测试通过。')],
    ['5d 15:40', 'mei', notice('knowledge_review', '小荷提交了一条知识：《破损补发处理步骤》，等待审核。', { itemId: 'kn-breakage' })],
    ['4d 9:25', 'yan', notice('knowledge_consent', '阿砚想把“详情页文案口吻”记为企业知识，需要林晓同意。', { itemId: 'consent-tone' })],
    ['4d 9:50', 'yan', '我把“先说手感，再说工艺”记成了自己的工作方法。', { learnedSkillVersionId: 'method-tone' }],
    ['4d 16:18', 'yan', failedRun('一段竞品评论没有通过内容检查，这一轮已停止。', { failureKind: 'content-risk' })],
    ['3d 9:00', 'guan', { kind: 'calendar_event', eventId: 'ce-weekly', title: '周会' }],
    ['3d 11:10', 'guan', notice('disk_low', '窑房记录机的磁盘只剩 4 GB，旧的烧成照片该归档了。')],
    ['2d 13:45', 'shi', notice('wallet-exhausted:project', '“窑房改造”的积分已用完，石青暂停了比价。', { stale: false })],
    ['2d 14:20', 'shi', '高白泥想一次订 800 公斤，能便宜 6%，金额超过了我的权限。', { approvalId: 'approval-clay' }],
    ['3h', 'you', failedRun('模型服务正在限流，质检日报没有生成。', { failureKind: 'rate-limit', pauseMs: 6 * 3_600_000, failures: 2 })],
    ['170m', 'guan', '质检日报今天会晚一些，阿釉恢复后自动补上，不用管它。'],
  ],
})

const active = (): Chat[] => [
  {
    id: ids.care,
    title: '客服与售后',
    projectId: 'p-care',
    members: ['lin', 'he', 'mei', 'zhou', 'guan'],
    lines: [
      joined('3d 9:00', 'mei', 'lin'),
      ['1d 16:38', 'mei', '最近一个月问得最多的五个问题，我整理进 doc_breakage 了，空了帮我看一眼。'],
      ['52m', 'mei', '成都的许女士收到的马克杯把手裂了，照片看是运输磕的。@he 仓库还有同色的吗？'],
      ['40m', 'he', '有，我挑一只颜色近的，这回多裹一层。'],
      ['33m', 'lin', '再放一对筷架吧，人家是送人的。', { likes: { '👍': ['he'] } }],
      ['25m', 'mei', '破损补发已登记，快递单号是 7731 0482 5516，也告诉客人了。'],
    ],
  },
  {
    id: ids.weekly,
    title: '周会',
    members: ['chen', 'shen', 'lin', 'yan', 'qing', 'zhou'],
    lines: [
      ['1d 18:02', 'chen', '明早的周会三件事：上新进度、二号窑、秋季选题。还有要加的吗？'],
      ['1d 18:20', 'zhou', '加一个运费调价，五分钟就够。'],
      ['64m', 'qing', '上周销售额 **¥48,260**，比前一周多 12%，多出来的基本是马克杯。'],
      ['60m', 'chen', '纪要放到文档里了 doc_minutes', { likes: { '👌': ['lin', 'shen'] } }],
      ['58m', 'shen', '看过了，补拍我排在今天下午。'],
    ],
  },
  {
    id: ids.kilns,
    title: '窑房排期',
    projectId: 'p-kiln',
    members: ['gu', 'shen', 'lin', 'you'],
    marks: { lin: { muted: true, mutedUntil: at('-1d 9:00'), unread: 4 } },
    lines: [
      ['2d 8:10', 'gu', '二号窑升到一千一就不准了，表上和测温锥差二十度。'],
      ['2d 8:31', 'lin', '先停了吧，别烧坏一窑。'],
      ['1d 9:02', 'you', '', tool('read_curves', '二号窑 · 最近 5 窑', '偏差逐窑变大：4、7、11、16、21 ℃', '完成', 'db')],
      ['1d 9:03', 'you', '偏差是逐窑变大的，像是探头老化，不是加热丝的问题。'],
      ['1d 9:30', 'gu', '那就换探头。这几天都挤到三号窑。'],
      ['1d 10:12', 'shen', '周四的素烧往后推一天'],
    ],
  },
  {
    id: ids.lunch,
    title: '中午吃什么',
    ownerId: null,
    members: ['he', 'lin', 'shen', 'chen', 'zhou', 'gu'],
    marks: { lin: { muted: true, mutedUntil: at('2d 14:00') } },
    lines: [
      ['5d 11:31', 'shen', '巷口那家面馆重新开了'],
      ['5d 11:32', 'he', '走 (happy)'],
      ['5d 11:35', 'gu', '给我带一碗片儿川，窑走不开。', { likes: { '🍜': ['he', 'shen'] } }],
    ],
  },
  { id: ids.empty, title: '秋季选题', members: ['lin', 'zhou'], lines: [] },
]

const archived = (): Chat[] => [
  {
    id: ids.archived,
    title: '秋季市集',
    members: ['lin', 'he', 'chen'],
    archived: { at: at('38d 10:00'), by: 'lin' },
    lines: [
      ['42d 19:20', 'mo', '三天一共卖出 **286** 件，微瑕品全部清完。'],
      ['42d 19:31', 'lin', '辛苦了，明年还去。'],
    ],
  },
  {
    id: ids.archivedBySystem,
    title: '老门店搬迁',
    ownerId: null,
    members: ['lin', 'guan'],
    archived: { at: at('20d 18:00'), by: 'system' },
    lines: [
      ['60d 16:00', 'lu', '货架都搬完了，押金下周退。'],
      ['20d 18:00', 'lu', { kind: 'left', participantId: 'lu' }],
    ],
  },
  {
    id: ids.ofArchivedProject,
    title: '年礼定制',
    projectId: 'p-gifts',
    members: ['lin', 'zhou', 'he', 'qing'],
    lines: [['75d 11:00', 'qing', '最后一笔尾款到账了，这个项目可以结了。', { likes: { '🎉': ['lin', 'zhou'] } }]],
  },
]

const [lin, chen, supplier] = [people.owner.email, people.designer.email, 'sales@qinghe-paper.example']
const subject = '礼盒第二批的交期'

const mail = (): Chat => ({
  id: ids.email,
  kind: 'email',
  title: subject,
  ownerId: null,
  members: ['lin', 'chen'],
  addresses: [supplier],
  lines: [
    [
      '2d 10:15',
      'lin',
      '吴经理你好：\n\n第一批 300 套已经收到。预售比预想的好，想再加 300 套，月底前能到吗？嘉禾明天去厂里看样。\n\n林晓',
      { kind: 'email', email: { direction: 'out', subject, from: lin, to: [supplier], cc: [chen] } },
    ],
    [
      '1d 14:05',
      'chen',
      '林晓：\n\n我在青禾纸品，和吴经理当面对过了：十天交货，单价不变。报价单见附件，你确认后他们就排产。\n\n嘉禾',
      { kind: 'email', email: { direction: 'in', subject: `Re: ${subject}`, from: chen, to: [lin], cc: [supplier] }, files: ['boxQuote'] },
    ],
  ],
})

export const groups = (): Chat[] => [...active(), everyone(), ...archived(), mail()]
