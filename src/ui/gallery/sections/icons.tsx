import { BrandLockup, BrandLogo, LogoMark } from '../../brand'
import * as icons from '../../icons'
import { Specimen, useSample } from '../section'

export function Section() {
  const sample = useSample()
  return (
    <>
      {['Icon', 'Glyph'].map((set) => (
        <Specimen key={set} name={`${set}…, named under the pointer`}>
          {Object.entries(icons).map(
            ([name, Icon]) =>
              name.startsWith(set) && typeof Icon === 'function' && <Icon key={name} title={name} size={24} />,
          )}
        </Specimen>
      ))}
      <Specimen name="BrandLogo, LogoMark, BrandLockup">
        <BrandLogo />
        <LogoMark />
        <BrandLockup tagline={sample('People and AI, side by side', '人与 AI，珂沃以行')} />
      </Specimen>
    </>
  )
}
