// A failure in words: the catalogue's for a code that has some, else the server's own.
import { errorMessage } from '../errors'
import { type Translate, translateOr } from '../i18n'
import { budgetErrorKey } from '../rules/billing/budgets'
import { assetErrorKey } from '../rules/knowledge/assets'
import { knowledgeErrorKey } from '../rules/knowledge/knowledge-errors'
import { errorCode } from '../transport/api-error'

export const failureText = (t: Translate, error: unknown, keyOf: (code: unknown) => string | null) =>
  translateOr(t, keyOf(errorCode(error)), errorMessage(error))

export const assetErrorMessage = (t: Translate, error: unknown) => failureText(t, error, assetErrorKey)
export const knowledgeErrorMessage = (t: Translate, error: unknown) => failureText(t, error, knowledgeErrorKey)
export const budgetErrorText = (error: unknown, t: Translate) => failureText(t, error, budgetErrorKey)
