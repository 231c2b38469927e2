declare module 'virtual:texts/*' {
  const tables: import('./keys').LocaleTables
  export default tables
}
