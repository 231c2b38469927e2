import type { Iso } from '@/core/api/common'
import type { CompatRow, ComponentComputer, ComponentRelease } from '@/core/api/platform/components'
import { type Row, Table } from '../store/table'
import type { OfCompany } from '../store/tables'

interface OfComponent extends Row {
  component: string
}

/** A file of the update site; `id` is its path there. */
interface PublishedFile extends Row {
  text: string
}

/** The public half of a key that releases are signed with, as PEM. The other half is the publisher's alone. */
interface ReleaseKey extends Row {
  publicKey: string
}

export interface ReleaseRecord extends OfComponent, Omit<ComponentRelease, 'manifestUrl'> {
  minDaemonVersion: string
}

/** What a computer reports of a component, and what it is meant to have. */
export interface InstallationRecord
  extends OfCompany,
    OfComponent,
    Pick<ComponentComputer, 'computerId' | 'arch' | 'clientVersion' | 'installedVersion' | 'state' | 'stateDetail'> {
  /** The one lower version that the computer keeps, and so can go back to. */
  previousVersion: string | null
  target: { version: string; setAt: Iso; note: string | null } | null
  reportedAt: Iso | null
}

const ofComponent = <Record extends OfComponent>() =>
  new Table<Record, 'component'>({ component: ({ component }) => component })

export const tables = () => ({
  publishedFiles: new Table<PublishedFile>(),
  releaseKeys: new Table<ReleaseKey>(),
  componentReleases: ofComponent<ReleaseRecord>(),
  compatRows: ofComponent<OfComponent & CompatRow>(),
  installations: new Table<InstallationRecord, 'company' | 'component' | 'computer'>({
    company: ({ companyId }) => companyId,
    component: ({ component }) => component,
    computer: ({ computerId }) => computerId,
  }),
})
