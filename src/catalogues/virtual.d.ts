declare module 'virtual:catalogue/*' {
  const tables: import('./keys').LocaleTables
  export default tables
}
