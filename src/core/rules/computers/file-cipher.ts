// End-to-end encryption of a file that travels through the relay. A fresh AES-256-GCM key encrypts its parts, and is
// sealed to the recipient's X25519 key. The transfer's id, a part's position and its being the last are authenticated.
import type { SealedFileKey } from '../../api/computers/files'
import { type Bytes, concatBytes, fromBase64, randomBytes, toBase64, utf8 } from '../bytes'

export const GCM_TAG_BYTES = 16
const FILE_DEK_INFO = 'kovra-file-dek-v1'
export const RELAY_PART_BYTES = 16 * 1024 * 1024
export const MAX_UPLOAD_ADDRESSES = 32

const KEY_BYTES = 32
const SALT_BYTES = 8
const IV_BYTES = 12

interface FileKey {
  dek: Bytes
  /** The first eight bytes of every part's nonce. */
  salt: Bytes
}

interface FilePart {
  transferId: string
  index: number
  isLast: boolean
}

export const createFileKey = (): FileKey => ({ dek: randomBytes(KEY_BYTES), salt: randomBytes(SALT_BYTES) })

/** The plain lengths of a file's parts. An empty file has one empty part. */
export const partSizesOf = (sizeBytes: number, partBytes = RELAY_PART_BYTES) =>
  Array.from({ length: Math.ceil(sizeBytes / partBytes) || 1 }, (_, index) =>
    Math.min(partBytes, sizeBytes - index * partBytes),
  )

/** `null` where the platform has no X25519, as on a page that is not served securely. */
export async function createTransferKeyPair(): Promise<{ publicKeyB64: string; privateKey: CryptoKey } | null> {
  try {
    const { publicKey, privateKey } = (await crypto.subtle.generateKey('X25519', false, [
      'deriveBits',
    ])) as CryptoKeyPair
    return { publicKeyB64: toBase64(new Uint8Array(await crypto.subtle.exportKey('raw', publicKey))), privateKey }
  } catch {
    return null
  }
}

async function wrappingKey(privateKey: CryptoKey, publicKeyB64: string, transferId: string): Promise<CryptoKey> {
  const { subtle } = crypto
  const other = await subtle.importKey('raw', fromBase64(publicKeyB64), 'X25519', false, [])
  const shared = await subtle.deriveBits({ name: 'X25519', public: other }, privateKey, 256)
  return subtle.deriveKey(
    { name: 'HKDF', hash: 'SHA-256', salt: utf8(transferId), info: utf8(FILE_DEK_INFO) },
    await subtle.importKey('raw', shared, 'HKDF', false, ['deriveKey']),
    { name: 'AES-GCM', length: 256 },
    false,
    ['encrypt', 'decrypt'],
  )
}

/** `null` when the platform can't, or the recipient's key is none. */
export async function sealFileKey(
  recipientB64: string,
  transferId: string,
  key: FileKey,
): Promise<SealedFileKey | null> {
  const ephemeral = await createTransferKeyPair()
  if (!ephemeral) return null
  try {
    const iv = randomBytes(IV_BYTES)
    const sealed = await crypto.subtle.encrypt(
      { name: 'AES-GCM', iv, additionalData: utf8(transferId) },
      await wrappingKey(ephemeral.privateKey, recipientB64, transferId),
      concatBytes([key.dek, key.salt]),
    )
    return { v: 1, epk: ephemeral.publicKeyB64, iv: toBase64(iv), ct: toBase64(new Uint8Array(sealed)) }
  } catch {
    return null
  }
}

export async function openSealedFileKey(
  privateKey: CryptoKey,
  transferId: string,
  sealed: SealedFileKey,
): Promise<FileKey> {
  const material = new Uint8Array(
    await crypto.subtle.decrypt(
      { name: 'AES-GCM', iv: fromBase64(sealed.iv), additionalData: utf8(transferId) },
      await wrappingKey(privateKey, sealed.epk, transferId),
      fromBase64(sealed.ct),
    ),
  )
  if (material.length !== KEY_BYTES + SALT_BYTES) throw new Error('invalid sealed DEK payload length')
  return { dek: material.slice(0, KEY_BYTES), salt: material.slice(KEY_BYTES) }
}

function filePartIv(salt: Bytes, index: number): Bytes {
  const iv = new Uint8Array(IV_BYTES)
  iv.set(salt)
  new DataView(iv.buffer).setUint32(SALT_BYTES, index)
  return iv
}

const filePartAad = ({ transferId, index, isLast }: FilePart) => utf8(`${transferId}:${index}:${isLast ? 1 : 0}`)

const partCipher =
  (direction: 'encrypt' | 'decrypt') =>
  async ({ dek, salt }: FileKey, part: FilePart, bytes: BufferSource): Promise<Bytes> => {
    const key = await crypto.subtle.importKey('raw', dek, 'AES-GCM', false, [direction])
    const algorithm = { name: 'AES-GCM', iv: filePartIv(salt, part.index), additionalData: filePartAad(part) }
    return new Uint8Array(await crypto.subtle[direction](algorithm, key, bytes))
  }

export const encryptFilePart = partCipher('encrypt')
/** Throws when the part is damaged, or belongs to another place. */
export const decryptFilePart = partCipher('decrypt')
