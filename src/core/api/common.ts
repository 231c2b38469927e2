/** A UTC time as `toISOString` writes it, so that two of them compare as text. */
export type Iso = string

/** An answer that says nothing but "done". */
export type Done = object

/** The values that we know, while a newer server may send others. */
export type Open<Known extends string> = Known | (string & {})

/** A calendar day, "YYYY-MM-DD". */
export type Day = string

/** An amount as decimal text with at most 7 fraction digits: floating point would lose some of them. */
export type Decimal = string

export interface Named {
  id: string
  name: string
}

export interface Titled {
  id: string
  title: string
}

/** Whoever or whatever an answer gives only the name of. */
export interface NameOnly {
  name: string
}

export interface Rows<Row> {
  rows: Row[]
}

/** A create that carries the same `requestId` again answers its first result. */
export type Repeatable<Input> = Input & { requestId?: string }
