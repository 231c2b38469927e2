/** Whether letters that are typed there become text. */
export const isTextField = (target: EventTarget | null): boolean =>
  target instanceof HTMLElement && (target.isContentEditable || target.matches('input, textarea'))

export function appendTextWithBreaks(element: ParentNode, text: string): void {
  for (const [index, line] of text.split('\n').entries()) {
    if (index) element.append(document.createElement('br'))
    if (line) element.append(line)
  }
}

export function placeCaretAtEnd(element: Node): void {
  window.getSelection()?.collapse(element, element.childNodes.length)
}
