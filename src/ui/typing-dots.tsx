export const TypingDots = () => (
  <span className="kv-dots" aria-hidden>
    <i />
    <i />
    <i />
  </span>
)
