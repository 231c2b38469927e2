/** Left to itself, a browser opens a file that is dropped beside its target, in place of the app. */
export function ignoreStrayDrops(): void {
  function ignore(event: DragEvent) {
    if (event.defaultPrevented || !event.dataTransfer?.types.includes('Files')) return
    event.preventDefault()
    event.dataTransfer.dropEffect = 'none'
  }
  addEventListener('dragover', ignore)
  addEventListener('drop', ignore)
}
