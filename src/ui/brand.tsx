/** The name is a mark: it stays Chinese in every language. */
const NAME = '珂沃'

const Logo = ({ size, alt }: { size: number; alt: string }) => (
  <img className="kv-logo" src="/logo.png" alt={alt} aria-hidden={!alt} width={size} height={size} draggable={false} />
)

export const BrandLogo = ({ size = 22 }: { size?: number }) => <Logo size={size} alt={NAME} />

/** For where the name stands beside it. */
export const LogoMark = ({ size = 36 }: { size?: number }) => <Logo size={size} alt="" />

export function BrandLockup({ tagline }: { tagline: string }) {
  return (
    <div className="kv-lockup">
      <LogoMark size={38} />
      <span>
        <b lang="zh-CN">{NAME}</b>
        <small>{tagline}</small>
      </span>
    </div>
  )
}
