import type { Work } from '../work'

const boards: Work['boards'] = [
  {
    id: 'board-launch',
    title: '上架',
    description: '从定稿到上架的每一步',
    projectId: 'p-spring',
    cards: [
      ['card-shipping-note', '十二件新品详情页统一包邮说明', 'yan', 'running', '4m'],
      ['card-kyusu-price', '确认松烟急须的定价', 'lin', 'ready', '40m'],
      ['card-side-light', '松烟急须主图补拍一组侧光', 'shen', 'ready', '42m'],
      ['card-price-review', '上架价格与成本表复核', 'qing', 'reviewing', '3h'],
      ['card-presale-text', '老客预售名单与短信', 'chen', 'ready', '1d 17:20'],
      ['card-sizes', '核对十二件的尺寸与克重', 'chen', 'completed', '28m'],
      ['card-shipping-rule', '包邮规则区分偏远地区', 'zhou', 'completed', '16m'],
      ['card-copy', '十二件详情页文案', 'yan', 'completed', '4d 9:12'],
      ['card-photos', '主图与细节图拍摄', 'shen', 'completed', '9d 15:00'],
      ['card-samples', '两轮打样与定稿', 'gu', 'completed', '12d 15:00'],
    ],
  },
  {
    id: 'board-packaging',
    title: '包装',
    description: '礼盒、内托与运输测试',
    projectId: 'p-spring',
    cards: [
      ['card-boxes', '首批 300 套包装盒到货验收', 'he', 'waiting_input', '2h', '抽了 30 套，有 2 套盒盖压痕，算不算合格？', 'shi'],
      ['card-drop-test', '礼盒跌落测试', 'he', 'completed', '5d 14:30'],
      ['card-box-quotes', '三家包装厂比价', 'shi', 'completed', '11d 10:00'],
    ],
  },
  {
    id: 'board-equipment',
    title: '设备',
    description: '两座电窑的检修',
    projectId: 'p-kiln',
    cards: [
      ['card-probe', '二号窑温控探头更换', 'gu', 'blocked', '70m', '型号停产了，我问了替代款，明天给报价。'],
      ['card-exhaust', '排风管改道的方案与预算', 'lin', 'queued', '2d 10:00'],
      ['card-curves', '整理最近二十窑的升温曲线', 'you', 'completed', '1d 9:03'],
    ],
  },
  {
    id: 'board-answers',
    title: '知识',
    description: '把答过的问题留下来',
    projectId: 'p-care',
    cards: [
      ['card-common-questions', '售后常见问题整理成知识条目', 'mei', 'running', '1d 16:40'],
      ['card-replacement', '破损补发流程定稿', 'he', 'completed', '3d 11:00'],
    ],
  },
]

export const songjianWork = (): Work => ({
  projects: [
    ['p-spring', '春季新品', '#3F7568', '12 件茶器，下周五上架'],
    ['p-kiln', '窑房改造', '#A4623C', '两座电窑的温控与排风'],
    ['p-care', '客服提效', '#3E6D94', '常见问题十分钟内答完'],
    ['p-gifts', '年礼定制', '#96566A', '六家企业的定制礼盒', 'archived'],
  ],
  boards,
  documents: [
    ['doc_minutes', '本周周会纪要', 'chen', null, '62m', '12m'],
    ['doc_glazes', '釉色对照与烧成温度', 'gu', 'p-kiln', '80d 10:00', '2h'],
    ['doc_presale', '老客预售短信', 'chen', 'p-spring', '1d 17:18'],
    ['doc_tone', '详情页文案口吻', 'yan', 'p-spring', '10d 9:00', '1d 15:12'],
    ['doc_breakage', '破损补发处理步骤', 'mei', 'p-care', '5d 15:30', '3d 11:00'],
  ],
})
