import { verify } from 'node:crypto'
import type { App } from '../app'
import { Body } from '../http/body'
import { conflict, invalid } from '../http/refusal'
import { hashOf, pairId } from '../ids'
import { now } from '../time'
import type { ReleaseRecord } from './records'
import { componentNamed } from './registry'
import { publishedText } from './update-site'

export const manifestPath = (component: string, version: string) => `components/${component}/${version}/manifest.json`

function parsed<Value>(text: string, code: string, read: (body: Body) => Value): Value {
  try {
    return read(Body.parse(text))
  } catch {
    throw invalid('The published file has the wrong form', code)
  }
}

const readManifest = (body: Body) => ({
  component: body.text('component'),
  version: body.text('version'),
  platform: body.text('platform'),
  arch: body.text('arch'),
  bundleId: body.text('bundleId'),
  teamId: body.text('teamId'),
  notarized: body.flag('notarized'),
  minDaemonVersion: body.text('minDaemonVersion'),
  archive: body.text('archive'),
  archiveSize: body.number('archiveSize', 1, Number.MAX_SAFE_INTEGER),
  sha256: body.text('sha256'),
  /** The snapshot of its tools, once that has been taken in. */
  tools: body.has('tools') ? body.texts('tools') : undefined,
})

export type Manifest = ReturnType<typeof readManifest>

/** The signature is checked over the very bytes that were published, before anything in them is believed. */
export function verifiedRelease(app: App, path: string): ReleaseRecord {
  const [text, signatureText] = [publishedText(app, path), publishedText(app, `${path}.sig`)]
  if (!text || !signatureText) throw conflict('Nothing is published there', 'release_not_published')
  const { keyId, signature } = parsed(signatureText, 'malformed_signature', (body) => ({
    keyId: body.text('keyId'),
    signature: Buffer.from(body.text('signature'), 'base64'),
  }))
  const key = app.db.releaseKeys.get(keyId)
  if (!key) throw invalid('It is signed with a foreign key', 'unknown_key')
  if (!verify(null, Buffer.from(text), key.publicKey, signature)) throw invalid('It is not as signed', 'bad_signature')

  const { bundleId, archive, sha256, tools, ...build } = parsed(text, 'malformed_manifest', readManifest)
  const { component, version, platform, arch, teamId, archiveSize } = build
  const { identity, platforms } = componentNamed(component) ?? {}
  if (!identity) throw invalid('There is no such component', 'unknown_component')
  if (bundleId !== identity.bundleId || teamId !== identity.teamId || !platforms?.includes(platform))
    throw invalid('It is a build of something else', 'identity_mismatch')
  if (path !== manifestPath(component, version)) throw invalid('It lies elsewhere', 'manifest_location_mismatch')
  const content =
    publishedText(
      app,
      path.replace(/manifest\.json$/, () => archive),
    ) ?? ''
  if (Buffer.byteLength(content) !== archiveSize || hashOf(content) !== sha256)
    throw invalid('The package is not the one described', 'archive_mismatch')

  const issues = tools && [
    ...identity.tools.filter((tool) => !tools.includes(tool)).map((tool) => `缺少工具 ${tool}`),
    ...tools.filter((tool) => !identity.tools.includes(tool)).map((tool) => `多出工具 ${tool}`),
  ]
  return {
    ...build,
    id: pairId(component, version, platform, arch),
    keyId,
    status: 'trial',
    withdrawnReason: null,
    contract: { kept: Boolean(tools), issues: issues ?? [] },
    registeredAt: now(),
  }
}
