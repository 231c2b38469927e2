// Title and roles are edited in a local copy, and saved as a whole against the draft's revision. Every other change is a
// request of its own whose answer replaces that copy, so none is offered while the copy holds unsaved edits.
import { useState } from 'react'
import type { Decomposition, DecompositionRole, ItemRef, RoleDraft } from '@/core/api/platform/requirements'
import { itemsOf, refOf, untakenItems } from '@/core/rules/platform/decompositions'
import { errorCode } from '@/core/transport/api-error'
import { platformRequirementsApi } from '../../api/requirements'
import { useAction } from '../../shared/hooks'
import { blockLabel, requirementErrorText, requirementTitle } from '../requirement-texts'

type ActionName = 'save' | 'draft' | 'finalize' | 'takein' | 'add' | 'remove' | 'link' | 'mark' | 'reload'

export interface BasisItem extends ItemRef {
  line: string
  requirement: string
  /** Its requirement and its block. */
  origin: string
}

const toRoleDrafts = (roles: DecompositionRole[]): RoleDraft[] =>
  roles.map(({ id, name, duties, rationale, items }) => ({ id, name, duties, rationale, items: items.map(refOf) }))

const applied = (stored: Decomposition) => ({
  stored,
  title: stored.decomposition.title,
  roles: toRoleDrafts(stored.roles),
  conflict: false,
})

const basisItemsOf = ({ requirements }: Decomposition): BasisItem[] =>
  requirements.flatMap((each) =>
    itemsOf(each.content).map(({ id, line, block }) => ({
      requirementId: each.id,
      itemId: id,
      line,
      requirement: requirementTitle(each),
      origin: `${requirementTitle(each)} · ${blockLabel(block)}`,
    })),
  )

export function useDecomposition(first: Decomposition) {
  const [state, setState] = useState(() => applied(first))
  const { busy, error, setError, notice, setNotice, run: runOne } = useAction(requirementErrorText)
  const { stored, title, roles, conflict } = state
  const { id, revision } = stored.decomposition
  const dirty =
    title !== stored.decomposition.title || JSON.stringify(roles) !== JSON.stringify(toRoleDrafts(stored.roles))
  const items = basisItemsOf(stored)

  const run = (name: ActionName, request: () => Promise<Decomposition>) =>
    runOne(name, async () => {
      try {
        setState(applied(await request()))
      } catch (failure) {
        if (errorCode(failure) === 'revision_conflict') setState((held) => ({ ...held, conflict: true }))
        throw failure
      }
    })

  function edit(changes: { title: string } | { roles: RoleDraft[] }) {
    if (!busy) setState((held) => ({ ...held, ...changes }))
  }
  const loadStored = () => run('reload', () => platformRequirementsApi.decomposition(id))

  return {
    ...state,
    id,
    dirty,
    busy: busy as ActionName | null,
    /** No change that the server makes may be asked for now. */
    locked: dirty || !!busy,
    error,
    notice,
    setNotice,
    items,
    unassigned: untakenItems(items, roles),
    run,
    edit,
    loadStored,
    editRole: (index: number, changes: Partial<RoleDraft>) =>
      edit({ roles: roles.map((role, place) => (place === index ? { ...role, ...changes } : role)) }),
    save: () => run('save', () => platformRequirementsApi.save(id, { revision, title: title.trim(), roles })),
    discard() {
      if (conflict) return void loadStored()
      setState(applied(stored))
      setError(null)
    },
  }
}

export type Editor = ReturnType<typeof useDecomposition>
