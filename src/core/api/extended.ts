/** The product's own operations, nearly all under "/kovra". */
export * as extendedApi from './extended-operations'
