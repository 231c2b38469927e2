/** In "138****5678", "2 ** 3" and "李**，王**（女）、【张**】" asterisks mark nothing. */
export const BOLD_START = /(?<!\*)\*\*(?![\s*，、；：。,;:)）\]】」』》”])/
