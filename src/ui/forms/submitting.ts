/** A form's `onSubmit` that keeps the browser from loading a page. */
export const submitting = (act: () => unknown) => (event: { preventDefault(): void }) => {
  event.preventDefault()
  void act()
}
