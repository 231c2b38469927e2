import { errorMessage } from '@/core/errors'
import { fieldsOf, lookUp } from '@/core/rules/values'
import { SERVER_ORIGIN } from '@/core/transport/origin'

/** Where releases are published. */
export const componentUpdateOrigin = (): string =>
  import.meta.env.COMPONENT_UPDATE_ORIGIN || `${SERVER_ORIGIN || location.origin}/api/updates`

const ComponentErrorMessages = {
  invalid_manifest_url: '清单地址必须是平台组件更新站点的 https 地址，后面接 /components/<组件>/<版本>/manifest.json',
  release_not_published: '这个地址上还没有发布清单或签名，先用 publish-component.sh 上传',
  unknown_key: '清单不是用内置的发布密钥签的',
  bad_signature: '清单签名验不过：内容被改过，或者签名不对',
  malformed_signature: '签名文件格式不对',
  malformed_manifest: '清单格式不对',
  unknown_component: '清单里的组件没有登记',
  identity_mismatch: '清单里的 bundle ID、团队号或平台和这个组件不符',
  manifest_location_mismatch: '清单写的组件或版本和它的地址不一致',
  archive_mismatch: '安装包缺失，或和清单写的不一致',
  release_exists: '这个版本已经登记过了',
  release_not_found: '没有这个版本，或它已撤回',
  release_withdrawn: '撤回的版本不能再改，请登记新版本',
  already_stable: '已经是正式版',
  not_notarized: '没有公证的构建不能标为正式',
  contract_unverified: '工具合约快照还没收入主仓，或与登记表不一致',
  no_compatibility: '先新增至少一条带验收证据的兼容行',
  reason_required: '撤回必须写原因',
  evidence_required: '兼容行需要一个 https 开头的验收证据链接',
  compat_exists: '这条兼容行已经有了',
  compat_not_found: '这条兼容行已经不在了',
  preflight_refused: '发布前检查没通过',
}

export function describeComponentError(failure: unknown): string {
  const { code } = fieldsOf(failure)
  const known = lookUp(ComponentErrorMessages, code)
  return known ? `${known}（${code}）` : errorMessage(failure)
}
