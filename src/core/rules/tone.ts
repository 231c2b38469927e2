/** The colour family of a badge; every status table maps to one. */
export type Tone = 'gray' | 'blue' | 'purple' | 'amber' | 'red' | 'cyan' | 'green'
