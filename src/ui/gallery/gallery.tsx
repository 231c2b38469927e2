import { type ComponentType, useEffect, useState } from 'react'
import { useLocale } from '@/core/i18n'
import { Button } from '../button'

/** Every file in `sections/` is a section, as is a feature's `*.gallery.tsx`: it exports `Section`, and its name is the heading. */
const SECTIONS = Object.entries(
  import.meta.glob<ComponentType>(['./sections/*.tsx', '/src/**/*.gallery.tsx'], { eager: true, import: 'Section' }),
).map(([path, Section]) => ({ name: path.replace(/^.*\/|(\.gallery)?\.tsx$/g, ''), Section }))

const options = new URLSearchParams(location.search)

/** The address may say `dark`, `narrow` and `only=<section>`. */
export function Gallery() {
  const [dark, setDark] = useState(options.has('dark'))
  const [narrow, setNarrow] = useState(options.has('narrow'))
  const { locale, setLocale } = useLocale()
  const sections = SECTIONS.filter(({ name }) => name === (options.get('only') ?? name))

  useEffect(() => void document.documentElement.classList.toggle('dark', dark), [dark])

  if (options.has('framed')) return <Sections sections={sections} />
  // Only a frame of its own gives the widgets a narrow window: media queries and layers ask the window.
  const framed = new URLSearchParams({ framed: '', locale, ...(dark && { dark: '' }) })
  if (options.has('only')) framed.set('only', options.get('only') ?? '')

  return (
    <div className="gallery">
      <header>
        <h1>Widgets</h1>
        <div className="kv-actions">
          <Button onClick={() => setDark(!dark)}>{dark ? 'Light' : 'Dark'}</Button>
          <Button onClick={() => setLocale(locale === 'en' ? 'zh-CN' : 'en')}>
            {locale === 'en' ? '中文' : 'English'}
          </Button>
          <Button onClick={() => setNarrow(!narrow)}>{narrow ? 'Wide' : 'Narrow'}</Button>
        </div>
        <nav aria-label="Sections">
          {sections.map(({ name }) => (
            <a key={name} className="kv-nav" href={`#${name}`}>
              {name}
            </a>
          ))}
        </nav>
      </header>
      {narrow ? <iframe title="Narrow window" src={`?${framed}`} /> : <Sections sections={sections} />}
    </div>
  )
}

function Sections({ sections }: { sections: typeof SECTIONS }) {
  return (
    <main className="gallery-sections">
      {sections.map(({ name, Section }) => (
        <section key={name} id={name} aria-label={name}>
          <h2>{name}</h2>
          <Section />
        </section>
      ))}
    </main>
  )
}
