import { lineDiff } from '@/core/text/line-diff'
import { TextDiffSection } from '../../console/text-diff-section'
import { TextDiffView, VersionDiffView } from '../../diff/diff-views'
import { Specimen, useSample } from '../section'

const settings = (model: string) => JSON.stringify({ model, tools: ['browser', 'files'] }, null, 2)

export function Section() {
  const sample = useSample()
  const policy = (days: number) =>
    sample(
      `Returns\n\nAsk for the order number.\nAsk for a photo.\nCheck the batch.\nRefund within ${days} days.\nThank them.`,
      `退换货\n\n先问订单号。\n请对方拍照。\n核对批次。\n${days} 天内退款。\n向对方致谢。`,
    )
  const [before, after] = [policy(7), policy(14)]

  return (
    <Specimen name="VersionDiffView, TextDiffView, TextDiffSection" columns>
      <VersionDiffView before={before} after={after} />
      <TextDiffView diff={lineDiff(before, after)} />
      <TextDiffSection label="模型差异" before={settings('small')} after={settings('large')} />
      <VersionDiffView before={before} after={before} />
    </Specimen>
  )
}
