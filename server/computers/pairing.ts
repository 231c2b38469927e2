import { randomInt } from 'node:crypto'
import type { PairingCode } from '@/core/api/computers/computers'
import type { App } from '../app'
import { audit } from '../company/audit'
import { invalid } from '../http/refusal'
import { hashOf, newId } from '../ids'
import { fromNow, hasPassed, now, SECOND } from '../time'
import { announceComputer, computerOf, onComputerBack } from './computers'
import type { ComputerRecord, ComputerReport, PairingPurpose, PairingRecord } from './records'

const VALID_SECONDS = 600
/** Without 0, O, 1 and I, which people mistake when they copy a code by hand. */
const ALPHABET = '23456789ABCDEFGHJKLMNPQRSTUVWXYZ'

const fourCharacters = () => Array.from({ length: 4 }, () => ALPHABET[randomInt(ALPHABET.length)]).join('')

/** The code is answered this once; only its hash is kept. */
export function issuePairing(
  app: App,
  companyId: string,
  purpose: PairingPurpose = { type: 'add', kind: 'local' },
): PairingCode {
  const { pairings } = app.db
  const computerId = purpose.type === 'repair' ? purpose.computerId : undefined
  if (purpose.type === 'repair' && (computerOf(app, companyId, computerId)?.kind ?? 'cloud') === 'cloud') {
    throw invalid('computer not found or not re-pairable')
  }
  const code = ['KV', fourCharacters(), fourCharacters(), fourCharacters()].join('-')
  const detail = { purpose: purpose.type, computerId }
  const { actorId } = audit(app, { kind: 'computer_pair_code_issued', companyId, objectId: computerId, detail })
  pairings.remove(pairings.by('company', companyId).filter(({ expiresAt }) => hasPassed(expiresAt)))
  pairings.put({ id: hashOf(code), companyId, purpose, issuedBy: actorId, expiresAt: fromNow(VALID_SECONDS * SECOND) })
  return { code, expiresInSeconds: VALID_SECONDS }
}

function pairedBy(app: App, { companyId, purpose }: PairingRecord, report: ComputerReport): ComputerRecord | undefined {
  const { name, os, engines, daemonVersion, supervised } = report
  const reported = {
    os,
    engines,
    daemonVersion,
    supervised,
    status: 'online',
    offlineSince: null,
    staffStoppedSince: undefined,
    pairedAt: now(),
  } as const
  if (purpose.type === 'repair') {
    const known = computerOf(app, companyId, purpose.computerId)
    return known && { ...known, ...reported }
  }
  const { kind, label, placement = null } = purpose
  // Whoever connects their own computer does so below the notice that says what employees can reach there. A VM's host
  // connects it, and nobody is asked.
  const accepted = kind === 'local' && placement?.role !== 'vm_guest' && { boundaryAcceptedAt: now() }
  return {
    id: newId('pc-'),
    companyId,
    name: label || name,
    kind,
    placement,
    revokedAt: null,
    ...accepted,
    ...reported,
  }
}

/** A code works once. One for a repair keeps the computer's name and employees, and dies when it is revoked. */
export function redeemPairing(app: App, code: string, report: ComputerReport): ComputerRecord {
  const pairing = app.db.pairings.get(hashOf(code.trim().toUpperCase()))
  const computer = pairing && !hasPassed(pairing.expiresAt) && pairedBy(app, pairing, report)
  if (!computer) throw invalid('That pairing code is wrong, used or has expired', 'pairing_code_invalid')
  const { id, companyId, name } = computer
  app.db.pairings.remove(pairing)
  announceComputer(app, app.db.computers.put(computer))
  const detail = { computerId: id, name, purpose: pairing.purpose.type }
  audit(app, { kind: 'computer_paired', companyId, actorId: pairing.issuedBy, objectId: id, detail })
  onComputerBack.run(app, computer)
  return computer
}
