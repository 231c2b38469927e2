export const AVATAR_LIBRARY_IDS = Array.from({ length: 40 }, (_, index) => `lib-${String(index + 1).padStart(2, '0')}`)

export const avatarLibraryUrl = (id: string) => `/kovra-avatars/${id}.jpg`

export const avatarLibraryIdOf = (address: string | null | undefined) =>
  AVATAR_LIBRARY_IDS.find((id) => address?.endsWith(avatarLibraryUrl(id))) ?? null

/** Of the file that a person chooses. */
export const AVATAR_MAX_BYTES = 25 * 1024 * 1024
/** Of the square picture that is sent. */
export const AVATAR_MAX_EDGE_PX = 512

/** The client's refusals and the server's share these codes. */
export const AVATAR_ERROR_KEYS = {
  avatar_format: 'avatar.errFormat',
  avatar_too_large: 'avatar.errTooLarge',
  avatar_dimensions: 'avatar.errDimensions',
} as const

type AvatarErrorCode = keyof typeof AVATAR_ERROR_KEYS

export class AvatarError extends Error {
  readonly code: AvatarErrorCode

  constructor(code: AvatarErrorCode) {
    super(code)
    this.code = code
  }
}
