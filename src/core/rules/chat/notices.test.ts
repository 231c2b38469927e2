import { expect, test } from 'vitest'
import { type Translate, translateIn } from '../../i18n'
import {
  CONTENT_RISK_HINT,
  MODEL_SERVICE_HINT,
  RUN_INTERRUPTED_HINT,
  rewriteEngineFailureText,
} from '../employees/engine-hints'
import {
  MAX_FAILURE_PAUSE_MS,
  minutesLeft,
  parseEngineFailure,
  reviewNoticeSummary,
  walletNoticePreview,
} from './notices'

const t: Translate = (key, ...vars) => translateIn('en', key, ...vars)

test.each([
  ['nothing valid is no failure', { engine: 'tvh', hint: '  ', failures: 1.5, failureKind: 'Rate limit' }, null],
  ['a long pause is capped', { pauseMs: 1e12, failures: 0 }, { pauseMs: MAX_FAILURE_PAUSE_MS }],
  ["the managed engine's setup is hidden", { engine: 'tvh', hint: 'see ~/.kovra/a' }, { hint: MODEL_SERVICE_HINT }],
  ["another engine's is not", { engine: 'x', hint: '~/.kovra/a（Daemon）' }, { engine: 'x', hint: '~/.kovra/a' }],
  ['a pointer to logs', { hint: '请查看珂沃后台服务（daemon）的日志' }, { hint: RUN_INTERRUPTED_HINT }],
  ['a refusal of content', { hint: '400 content exists risk' }, { hint: CONTENT_RISK_HINT }],
])('engine failure: %s', (_, sent, failure) => expect(parseEngineFailure(sent)).toEqual(failure))

test('a failure text loses its details, but is never left empty', () => {
  const text =
    '暂时无法完成这次工作：员工电脑上的 tvh 运行失败。请在员工电脑上运行一次 `tvh` 登录。\n错误详情：401\nat main'
  expect(rewriteEngineFailureText(text)).toBe(`暂时无法完成这次工作。${MODEL_SERVICE_HINT}`)
  expect(rewriteEngineFailureText(' (daemon) ')).toBe('(daemon)')
})

test.each([
  ['1970-01-01T00:00:00Z', 59_999, 1],
  ['1970-01-01T00:00:00Z', 60_000, null],
  ['no time', 0, null],
])("a minute's pause from %s at %i ms leaves %s", (start, now, left) =>
  expect(minutesLeft(start, 60_000, now)).toBe(left),
)

test("restored credits are dated by the wallet's day", () => {
  const notice = { kind: 'notice', noticeKind: 'wallet-exhausted:1', text: ' Empty ' }
  expect(walletNoticePreview({ ...notice, stale: true }, '2025-03-31T16:00:00Z', t)).toContain('on 4/1;')
  expect(walletNoticePreview({ ...notice, stale: true }, null, t)).toContain('earlier')
  expect(walletNoticePreview({ ...notice, stale: 1 }, null, t)).toBe('Empty')
})

test.each([
  ['新规则已提交，待有审核权的人处理。详情见卡片。', '新规则已提交'],
  ['待有审核权的人处理。', null],
])('a review notice %s previews as %s', (text, summary) => expect(reviewNoticeSummary(text)).toBe(summary))
