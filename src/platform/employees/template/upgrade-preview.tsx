import type {
  ConflictChoices,
  ConflictDetail,
  EmployeeChangePreview,
  SkillChanges,
} from '@/core/api/platform/employees'
import { formatFileSize } from '@/core/format/bytes'
import { lookUp } from '@/core/rules/values'
import { TextDiffSection } from '@/ui/console/text-diff-section'
import { FieldError } from '@/ui/forms/form-field'
import { InfoNote } from '@/ui/info-note'
import { reveal } from '@/ui/reveal'
import { labelIn } from '../../shared/labels'
import { lines, muted, RecordTable, warning } from '../../shared/records'
import { Subsection } from '../../shared/widgets'

const ChangeFieldLabels = {
  role: '岗位',
  system_prompt: '系统提示词',
  job_description: '岗位说明',
  tools: '工具集',
  model: '主模型',
  fast_model: '轻量模型',
  reasoning_effort: '思考等级',
  kovra_operator_model_pin: '由运营固定主模型',
  provider_profile: '模型来源',
  computer_id: '目标电脑',
  blueprint_id: '模板',
  blueprint_version: '模板版本',
  config_locked: '配置锁定',
  engine: '运行引擎',
  engine_inherit: '继承默认引擎',
  blueprint_params: '模板参数',
}
const FILE_ACTIONS = [
  ['add', '新增'],
  ['update', '更新'],
  ['keep', '重写原有文件'],
  ['remove', '删除'],
] as const
const CHOICES = [
  ['keep', '保留'],
  ['overwrite', '覆盖'],
] as const
const ConflictKindLabels = {
  modified: '员工改过这个模板文件',
  deleted: '员工删掉了这个模板文件',
  exists: '员工自己建了同名文件',
}

function formatParamValue(value: unknown): string {
  if (value === null || value === undefined) return '（空）'
  if (typeof value === 'boolean') return value ? '是' : '否'
  return typeof value === 'string' ? value : JSON.stringify(value, null, 2)
}

function conflictActionText({ action, kind }: ConflictDetail): string {
  if (action === 'remove') return '删除（目标版本不再包含它）'
  return kind === 'deleted' ? '重新写入目标版本的内容' : '换成目标版本的内容'
}

function describeConflictSizes({ current, incoming, lines: { onlyCurrent, onlyIncoming } }: ConflictDetail) {
  const size = (file: { bytes: number; lines: number }) => `${formatFileSize(file.bytes)} · ${file.lines} 行`
  return [
    current ? `员工版本 ${size(current)} · ${current.sha256.slice(0, 8)}` : '员工版本：已删除',
    incoming ? `目标版本 ${size(incoming)}` : '目标版本：不包含',
    ...(current && incoming ? [`员工独有 ${onlyCurrent} 行，目标独有 ${onlyIncoming} 行`] : []),
  ].join('；')
}

interface PreviewProps {
  preview: EmployeeChangePreview
  /** What the change is called: "升级", "回滚"… */
  verb: string
  /** Without it, the choices are shown and can't be changed. */
  onChoose?(path: string, choice: ConflictChoices[string]): void
}

export function UpgradePreview({ preview, verb, onChoose }: PreviewProps) {
  const { diff, skills, choices = {}, backup, programs, paramsAdded = [], paramsChanged = [] } = preview
  const choiceOf = (path: string) => lookUp(choices, path) ?? 'keep'
  const allKept = !!skills?.conflicts.length && skills.conflicts.every((path) => choiceOf(path) === 'keep')

  return (
    <div ref={reveal} aria-live="polite" className="kv-section kv-ruled">
      <p className="kv-hint">
        确认时会核对本次预览；若员工配置或相关文件发生变化，需要重新预览。{verb}不会暂停正在执行的任务，
        {paramsChanged.length > 0 ? '只改下面列出的参数值，模板本身不变' : '也不改已有的参数值'}。
      </p>
      {paramsAdded.length > 0 && (
        <p>{`本次${verb}会补填目标版本新增的参数：${paramsAdded.join('、')}。已有参数值不变。`}</p>
      )}
      {paramsChanged.length > 0 && <p>将修改的参数：{paramsChanged.join('、')}。</p>}
      {Object.entries(diff).map(([field, { before, after }]) => {
        const label = labelIn(ChangeFieldLabels, field)
        return (
          <div key={field}>
            <h3 className="kv-row-title">{label}</h3>
            <TextDiffSection label={`${label}差异`} before={formatParamValue(before)} after={formatParamValue(after)} />
          </div>
        )
      })}
      {skills && <SkillFiles skills={skills} choiceOf={choiceOf} />}
      {!!skills?.conflictDetails.length && <Conflicts skills={skills} choiceOf={choiceOf} onChoose={onChoose} />}
      {!!backup?.paths.length && (
        <InfoNote>{`${verb}前会先备份选择覆盖的 ${backup.paths.length} 个文件到员工自己的工作区 backups/skills/；平台不读取这些内容，备份不会被后续升级或回滚删除。`}</InfoNote>
      )}
      {allKept && <InfoNote>当前全部保留：员工的这些文件{verb}后原样不动。</InfoNote>}
      {programs && programs.verdict !== 'satisfied' && (
        <InfoNote tone="warn">
          {`目标电脑${programs.unreported ? '的运行环境还没有上报本机程序，无法确认是否装有' : '上没有检测到'}模板声明的本机程序：${programs.missing.join('、')}。${verb}照常进行，但用到这些程序的工作会失败，需要在这台电脑上装好。`}
        </InfoNote>
      )}
      {!preview.previewToken && <FieldError>服务端未返回可确认的预览，请重新预览后再{verb}。</FieldError>}
    </div>
  )
}

interface FilesProps extends Pick<PreviewProps, 'onChoose'> {
  skills: SkillChanges
  choiceOf(path: string): ConflictChoices[string]
}

function SkillFiles({ skills, choiceOf }: FilesProps) {
  function noteOn(path: string) {
    if (skills.conflicts.includes(path))
      return warning(choiceOf(path) === 'overwrite' ? '冲突：按选择覆盖（先备份）' : '冲突：按选择保留员工的版本')
    return muted(skills.modified.includes(path) ? '员工的版本已与目标一致，或员工已删除' : '模板管理的文件')
  }
  return (
    <Subsection title="Skill 文件改动">
      <RecordTable
        label="Skill 文件改动"
        rows={FILE_ACTIONS.flatMap(([list, action]) => skills[list].map((path) => ({ path, action })))}
        rowKey={({ path }) => path}
        empty={<p className="kv-hint">没有文件改动。</p>}
        columns={[
          { key: 'action', head: '处理', cell: ({ action }) => action },
          { key: 'path', head: '文件路径', cell: ({ path }) => <code>{path}</code> },
          { key: 'note', head: '注意事项', cell: ({ path }) => noteOn(path) },
        ]}
      />
    </Subsection>
  )
}

function Conflicts({ skills: { conflictDetails }, choiceOf, onChoose }: FilesProps) {
  const choice = ({ path }: ConflictDetail) => (
    <div role="radiogroup" aria-label={`${path} 的处理`} className="kv-keep-or-overwrite">
      {CHOICES.map(([value, label]) => (
        <label key={value} className="kv-check">
          <input
            type="radio"
            name={`choice:${path}`}
            checked={choiceOf(path) === value}
            disabled={!onChoose}
            onChange={() => onChoose?.(path, value)}
          />
          {label}
        </label>
      ))}
    </div>
  )
  const hint = (
    <>
      这些文件员工动过。默认<b className="kv-label">保留</b>员工的版本；选「覆盖」会先把员工的版本备份到它自己工作区的{' '}
      <code>backups/skills/</code>（员工可以用 <code>kovra workspace read</code>{' '}
      取回），再换成目标版本。这里只显示大小与行数差，不读取客户内容。改选择会重新生成预览。
    </>
  )
  return (
    // A form of its own: two previews may name the same file, and their radio groups must stay apart.
    <form>
      <Subsection title={`需要逐项决定的文件（${conflictDetails.length}）`} hint={hint}>
        <RecordTable
          label="需要逐项决定的文件"
          rows={conflictDetails}
          rowKey={({ path }) => path}
          empty=""
          columns={[
            { key: 'path', head: '文件路径', cell: ({ path }) => <code>{path}</code> },
            {
              key: 'kind',
              head: '情况',
              cell: (each) => lines(ConflictKindLabels[each.kind], `覆盖 = ${conflictActionText(each)}`),
            },
            { key: 'sizes', head: '内容摘要', cell: (each) => <small>{describeConflictSizes(each)}</small> },
            { key: 'choice', head: '处理', cell: choice },
          ]}
        />
      </Subsection>
    </form>
  )
}
