/** A UTC time as `toISOString` writes it, so that two of them compare as text. */
export type Iso = string

/** An answer that says nothing but "done". */
export type Done = object

/** The values that we know, while a newer server may send others. */
export type Open<Known extends string> = Known | (string & {})
