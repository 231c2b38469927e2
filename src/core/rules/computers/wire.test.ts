// The bytes that another runtime must produce and accept.
import { expect, test } from 'vitest'
import { bytesToHex, concatBytes, hexToBytes, utf8 } from '../bytes'
import { decryptFilePart, encryptFilePart, openSealedFileKey, partSizesOf } from './file-cipher'
import { chunkPayloadBytes, readFileChunkFrame, writeFileChunkFrame } from './file-frames'
import { encodeP2PFrame, P2PFrameDecoder } from './p2p-frames'

const ID = '00112233445566778899aabbccddeeff'

test('a chunk frame has its fixed bytes, and anything else is no frame', () => {
  const frame = writeFileChunkFrame(ID, 65_536, utf8('hello'))
  expect(bytesToHex(frame)).toBe(`4b564631${ID}000000000001000068656c6c6f`)
  expect(readFileChunkFrame(writeFileChunkFrame(ID.toUpperCase(), 2 ** 32, utf8('')))).toEqual({
    transferHex: ID,
    offset: 2 ** 32,
    payload: utf8(''),
  })
  expect([frame.slice(0, 27), frame.with(0, 0)].map(readFileChunkFrame)).toEqual([null, null])
})

test.each([
  [65_536, undefined, 65_508],
  [262_144, 1_048_576, 65_536],
  [262_144, 16_384, 16_384],
  [262_144, 0, 65_536],
])('with messages of %i bytes and a wish for %s, a chunk holds %i', (largest, asked, expected) => {
  expect(chunkPayloadBytes(largest, asked)).toBe(expected)
})

test('the cipher gives the agreed bytes, and binds each part to its place', async () => {
  const recipient = hexToBytes(
    '302e020100300506032b656e042204200102030405060708090a0b0c0d0e0f101112131415161718191a1b1c1d1e1f20',
  )
  const privateKey = await crypto.subtle.importKey('pkcs8', recipient, 'X25519', false, ['deriveBits'])
  const sealed = {
    v: 1,
    epk: 'VxR2nRFr92Q2rnS8eT0sMK0ZA8WaxSc4BcfiaYtBDDY=',
    iv: 'sLGys7S1tre4ubq7',
    ct: 'e9+fyzGHVr3UeAUyuqavGJDACmruJ946+6wA0Iqs3r+g9joe2uhIvskeht7yWLSrTAh00WGv3Ys=',
  } as const
  const key = await openSealedFileKey(privateKey, 't1', sealed)
  const first = { transferId: 't1', index: 0, isLast: false }
  const hello = await encryptFilePart(key, first, utf8('hello'))
  const last = await encryptFilePart(key, { ...first, index: 1, isLast: true }, utf8(''))
  expect([hello, last].map(bytesToHex)).toEqual([
    '963c82c43e8ac0d55c43f5a7e95ad9170ad4c7b41c',
    '52697090e0811b681ad57728d94015a1',
  ])

  await expect(openSealedFileKey(privateKey, 't2', sealed)).rejects.toThrow()
  for (const moved of [{ index: 1 }, { isLast: true }, { transferId: 't2' }])
    await expect(decryptFilePart(key, { ...first, ...moved }, hello)).rejects.toThrow()
  expect([partSizesOf(0), partSizesOf(40, 16), partSizesOf(32, 16)]).toEqual([[0], [16, 16, 8], [16, 16]])
})

test.each([1, 3, 110, 111, 500])('proxy frames are read from messages of %i bytes', (size) => {
  const meta = { __kovraProxy: 'http_res', id: 'p2p-1-abc123', status: 200, headers: { 'content-type': 'text/plain' } }
  const frame = encodeP2PFrame(meta, utf8('ok'))
  expect(bytesToHex(frame.subarray(0, 9))).toBe('0000006b0200000064')
  const stream = concatBytes([frame, hexToBytes('00000003017b7d'), frame])
  const decoder = new P2PFrameDecoder()
  const frames = []
  for (let at = 0; at < stream.length; at += size) frames.push(...decoder.push(stream.subarray(at, at + size)))
  const binary = { kind: 'binary', meta, payload: utf8('ok') }
  expect(frames).toEqual([binary, { kind: 'json', text: '{}' }, binary])
})

test.each([
  ['00000000', 'invalid p2p frame length: 0'],
  ['02800001', 'invalid p2p frame length: 41943041'],
  ['0000000103', 'unknown p2p frame kind: 3'],
  ['000000020200', 'truncated binary p2p frame'],
  ['000000050200000001', 'invalid binary p2p metadata length'],
  ['0000000702000000025b5d', 'binary p2p metadata must be an object'],
])('%s is no proxy frame', (hex, failure) => {
  expect(() => new P2PFrameDecoder().push(hexToBytes(hex))).toThrow(failure)
})
