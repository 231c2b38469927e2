// A version's content as text, to be read and to be compared.
import type { BlueprintVersion } from '@/core/api/platform/templates'
import { lookUp } from '@/core/rules/values'
import { ChannelOperationLabels, labelIn } from '../shared/labels'

export const prettyJson = (value: unknown) => JSON.stringify(value ?? {}, null, 2)

export function describeToolProfile({ tools, capabilityExclusions = {} }: BlueprintVersion['toolProfile']): string[] {
  const excluded = new Map(Object.entries(capabilityExclusions).filter(([, keys]) => keys.length > 0))
  return [...new Set([...tools, ...excluded.keys()])].map((tool) => {
    const labels = { '*': '全部', ...lookUp<object>(ChannelOperationLabels, tool) }
    const without = excluded.get(tool)?.map((key) => labelIn(labels, key))
    return without ? `${tool}（不含：${without.join('、')}）` : tool
  })
}

export const policyText = ({ permissionProfile, approvalPolicy }: BlueprintVersion) =>
  prettyJson({ permission: permissionProfile, approval: approvalPolicy })

export const skillPathsOf = (...versions: BlueprintVersion[]) =>
  [...new Set(versions.flatMap(({ skillProfile }) => Object.keys(skillProfile)))].sort()

interface BlueprintFieldChange {
  key: string
  label: string
  before: string
  after: string
  change: 'changed' | 'added' | 'removed'
}

type Field = [key: string, label: string, textOf: (version: BlueprintVersion) => string | undefined]

const FIELDS: Field[] = [
  ['role', '岗位', (each) => each.roleTemplate ?? each.name],
  ['persona', '人格', (each) => each.personaTemplate],
  ['responsibility', '职责与边界', (each) => each.responsibilityTemplate],
  ['tools', '可用工具声明', (each) => describeToolProfile(each.toolProfile).join('\n')],
  ['model', '模型', (each) => prettyJson(each.modelPolicy)],
  ['policy', '权限与审批声明', policyText],
  ['evaluation', '验收用例', (each) => prettyJson(each.evaluationProfile)],
  ['parameters', '模板参数', (each) => prettyJson(each.parameters)],
  ['programs', '本机程序', (each) => prettyJson(each.programs ?? [])],
  ['runtime', '运行要求', (each) => prettyJson(each.runtimeProfile)],
  ['eligibleTools', '可分配的工具', (each) => prettyJson(each.eligibleTools ?? [])],
  ['connections', '连接槽位', (each) => prettyJson(each.connections ?? [])],
  ['sessions', '并发策略', (each) => prettyJson(each.sessionPolicy)],
]

const skillField = (path: string): Field => [
  `skill:${path}`,
  `Skill 文件 ${path}`,
  (each) => lookUp(each.skillProfile, path),
]

export const compareBlueprintVersions = (from: BlueprintVersion, to: BlueprintVersion): BlueprintFieldChange[] =>
  [...FIELDS, ...skillPathsOf(from, to).map(skillField)].flatMap(([key, label, textOf]) => {
    const [before, after] = [textOf(from), textOf(to)]
    if (before === after) return []
    const change = before === undefined ? 'added' : after === undefined ? 'removed' : 'changed'
    return { key, label, before: before ?? '', after: after ?? '', change }
  })
