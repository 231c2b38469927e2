import type { ReactNode } from 'react'
import { joinClassNames } from './class-names'
import { cssVars } from './css-vars'
import { MountainArt } from './mountain-art'

const SLOGAN_INDENT_PX = 24

interface HeroProps {
  /** An `h1`, and a `p` below it. */
  children: ReactNode
  right?: ReactNode
  /** Only windows with room to spare show it. */
  slogan?: string
  minHeight?: number
}

/** The head of a page, in front of the landscape. */
export function Hero({ children, right, slogan, minHeight = 132 }: HeroProps) {
  return (
    <section className="kv-hero kv-hero-home" style={cssVars({ height: `${minHeight}px` })}>
      <div className="kv-hero-main">
        <MountainArt whole />
        <div className="kv-hero-text">{children}</div>
      </div>
      {slogan && (
        <div className="kv-brush kv-slogan" aria-hidden>
          {slogan.split('\n').map((line, index) => (
            <span key={line} style={{ marginLeft: index * SLOGAN_INDENT_PX }}>
              {line}
            </span>
          ))}
        </div>
      )}
      {right && <div>{right}</div>}
    </section>
  )
}

interface PageHeroProps {
  title: string
  subtitle?: string
  compact?: boolean
  /** Without a ground of its own, as in the sidebar. */
  onAir?: boolean
}

export function PageHero({ title, subtitle, compact, onAir }: PageHeroProps) {
  return (
    <section className={joinClassNames('kv-hero kv-page-hero', compact && 'kv-hero-compact', onAir && 'kv-hero-air')}>
      <MountainArt fadeFrom={0} />
      <h2>{title}</h2>
      {subtitle && <p>{subtitle}</p>}
    </section>
  )
}
