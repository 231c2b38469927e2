const [END_RECORD, ZIP64] = [0x06054b50, 1]

/** To how many bytes a ZIP archive unpacks, by the headers for which the spreadsheet reader makes room unseen. */
export function unpackedSize(bytes: Uint8Array): number {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length)
  const u16 = (at: number) => view.getUint16(at, true)
  const u32 = (at: number) => view.getUint32(at, true)

  /** The length of the name stands at `lengths`, before that of the extra fields. */
  function longSize(header: number, headerLength: number, lengths: number): number {
    const start = header + headerLength + u16(lengths)
    for (let at = start; at < start + u16(lengths + 2); at += 4 + u16(at + 2))
      if (u16(at) === ZIP64) return Number(view.getBigUint64(at + 4, true))
    return 0
  }

  let end = bytes.length - 4
  while (u32(end) !== END_RECORD) end--
  let [record, total] = [u32(end + 16), 0]
  for (let count = u16(end + 8); count > 0; count--) {
    const local = u32(record + 42)
    total += longSize(record, 46, record + 28) || longSize(local, 30, local + 26) || u32(local + 22)
    record += 46 + u16(record + 28) + u16(record + 30) + u16(record + 32)
  }
  return total
}
