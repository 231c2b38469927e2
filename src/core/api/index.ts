/** The operations that stand directly under the REST base. */
export * as api from './operations'
