const HILLS = [
  {
    sun: [10, 10],
    eyes: [19, 25],
    far: 'M18 42V24c6-1 7-7 12-7s8 5 12 6v19z',
    near: 'M-2 42V27C6 26 9 15 19.5 15S32 25 42 28V42z',
  },
  {
    sun: [11, 10],
    eyes: [14, 27],
    far: 'M16 42V22c5-1 7-8 12-8s8 7 14 8v20z',
    near: 'M-2 42V29c5-1 8-11 14-11 5 0 6 4 10 4 5 0 8 4 20 7v13z',
  },
  {
    sun: [30, 10],
    eyes: [20, 26.5],
    far: 'M-2 42V22c4-2 6-6 10-6s8 6 14 8v18z',
    near: 'M-2 42V30c8-2 12-13 22-13s14 11 22 13v12z',
  },
  {
    sun: [9, 9],
    eyes: [24, 26],
    far: 'M-2 42V27c7-1 8-8 14-8s8 7 14 9v14z',
    near: 'M-2 42V34c10-2 15-17 25-17s13 8 19 10v15z',
  },
  {
    sun: [29, 9],
    eyes: [12, 25],
    far: 'M20 42V25c5-1 6-6 10-6s7 5 12 6v17z',
    near: 'M-2 42V25c4-1 6-9 13-9 8 0 10 12 16 15 4 2 9 2 15 3v8z',
  },
  {
    sun: [20, 8],
    eyes: [20, 29],
    far: 'M-2 42V22c5-1 6-6 10-6s8 9 12 10 7-9 12-9 6 3 10 4v21z',
    near: 'M-2 42V32c9-1 12-11 22-11s13 10 22 11v10z',
  },
] as const

function hillOf(id: string) {
  const sum = [...id].reduce((hash, letter) => (hash * 31 + letter.charCodeAt(0)) % 65_521, 0)
  return HILLS[sum % HILLS.length] ?? HILLS[0]
}

/** A digital employee without a picture: a hill with eyes, in its avatar's colour. Its id picks the outline. */
export function Hill({ id }: { id: string }) {
  const { sun, eyes, far, near } = hillOf(id)
  return (
    <svg className="kv-hill" viewBox="0 0 40 40" aria-hidden="true">
      <circle cx={sun[0]} cy={sun[1]} r="3.6" opacity="0.8" />
      <path className="kv-hill-far" d={far} />
      <path className="kv-hill-near" d={near} />
      <ellipse cx={eyes[0] - 3.2} cy={eyes[1]} rx="1.5" ry="2" />
      <ellipse cx={eyes[0] + 3.2} cy={eyes[1]} rx="1.5" ry="2" />
    </svg>
  )
}
