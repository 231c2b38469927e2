import { useResource } from '@/core/resource'
import { PlatformAdminApi } from '../api'

/** One version with its full content. */
export const useBlueprint = (id: string, version: number) =>
  useResource(
    `platform-blueprint:${id}:${version}`,
    async () => (await PlatformAdminApi.blueprint(id, version)).blueprint,
  )
