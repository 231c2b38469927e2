declare global {
  /** A product-analytics client, if the page's host provides one. Without it events go nowhere. */
  var productAnalytics: { capture(event: string, properties?: object): void } | undefined
}

export function captureShippingEvent(event: `shipping_${string}`, properties?: object): void {
  try {
    globalThis.productAnalytics?.capture(event, properties)
  } catch {
    // Counting an action must never fail it.
  }
}
