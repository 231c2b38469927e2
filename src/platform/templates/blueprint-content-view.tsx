import { useState } from 'react'
import type { BlueprintVersion } from '@/core/api/platform/templates'
import { oneOf } from '@/core/rules/values'
import { Select } from '@/ui/forms/select'
import { Fact, Facts } from '@/ui/page/facts'
import { Fold } from '@/ui/page/fold'
import { SourceText } from '../shared/files'
import { Subsection } from '../shared/widgets'
import { describeToolProfile, policyText, prettyJson, skillPathsOf } from './version-texts'

export function BlueprintContentView({ blueprint }: { blueprint: BlueprintVersion }) {
  const { modelPolicy, derivedFrom } = blueprint
  const [chosen, setChosen] = useState('')
  const paths = skillPathsOf(blueprint)
  const path = oneOf(paths, chosen, paths[0])

  return (
    <>
      <Facts>
        <Fact label="岗位">{blueprint.roleTemplate ?? blueprint.name}</Fact>
        <Fact label="可用工具声明">{describeToolProfile(blueprint.toolProfile).join('、') || '无（仅珂沃命令）'}</Fact>
        <Fact label="默认 / 轻量模型">
          {[modelPolicy.model, modelPolicy.fastModel].map((model) => model ?? '沿用运行环境配置').join(' / ')}
        </Fact>
        <Fact label="允许模型">{modelPolicy.allowedModels.join('、') || '未声明'}</Fact>
        {derivedFrom && <Fact label="派生自">{`${derivedFrom.id} · v${derivedFrom.version}`}</Fact>}
      </Facts>
      <Subsection title="人格">
        <SourceText>{blueprint.personaTemplate}</SourceText>
      </Subsection>
      <Subsection title="职责与边界">
        <SourceText>{blueprint.responsibilityTemplate}</SourceText>
      </Subsection>
      <Subsection title={`Skill 文件 · ${paths.length} 个`} hint={!path && '该历史版本没有 Skill 文件。'}>
        {path && (
          <>
            <Select
              ariaLabel="选择文件"
              inputSize="sm"
              value={path}
              options={paths.map((value) => ({ value, label: value }))}
              onValueChange={setChosen}
            />
            <SourceText title={`Skill 文件 ${path}`}>{blueprint.skillProfile[path]}</SourceText>
          </>
        )}
      </Subsection>
      <div>
        <Fold summary="权限与审批声明">
          <p className="kv-hint">
            这些是模板的声明。企业开启工作控制后，审批声明（tools 按槽位和工具，risks
            按风险等级）由连接器网关执行；其余声明以运行环境的实际约束为准。
          </p>
          <SourceText>{policyText(blueprint)}</SourceText>
        </Fold>
        <Fold summary="验收用例">
          <p className="kv-hint">用例定义不代表已执行或已通过验收。</p>
          <SourceText>{prettyJson(blueprint.evaluationProfile)}</SourceText>
        </Fold>
      </div>
    </>
  )
}
