// What portraits are put together from, on a canvas of 40 × 40.

export const sky = { blue: '#D9E8F4', mint: '#DBEAE2', rose: '#F2E4E3', sand: '#F3EAD9', lilac: '#E7E3F1', dusk: '#D3DEEA' }

export const cloth = { indigo: '#3E6D94', pine: '#3C7463', plum: '#96566A', clay: '#A4623C', iris: '#6F5C90', ink: '#33485C', ochre: '#B98A35', rice: '#F7F2E8', fog: '#A9BDCB', brick: '#B14E3E', moss: '#75864E', sea: '#2F7F8C' }

export const hair = { black: '#262A31', soft: '#3A3233', brown: '#5B3D2E', chestnut: '#7F4E33', sand: '#BF9455', grey: '#8D979E', silver: '#C9CFD2', white: '#EEF0EF' }

// skin, its shade, lips
export const skin = [
  ['#FADFCB', '#EDC0A3', '#B8594A'],
  ['#F4CFB2', '#E2AE8B', '#AC5141'],
  ['#E6B48F', '#CF956D', '#9B4636'],
  ['#CE9468', '#B17A50', '#84392B'],
  ['#A36E48', '#865636', '#6B2C23'],
  ['#84563A', '#66402A', '#B86F5F'],
] as const

// hair in front: the skull cap from ear to ear, closed by a hairline
const cap = (line: string) => `<path d="M11 19.4C9.8 11 13.4 6.2 20 6.2S30.2 11 29 19.4${line}Z"/>`
export const front = {
  none: '',
  crop: cap('C28.8 16.8 28.2 15 27.2 13.6C23 14.7 17 14.7 12.8 13.6C11.8 15 11.2 16.8 11 19.4'),
  bangs: cap('L28.5 16.8C23 17.7 17 17.7 11.5 16.8L11 19.4'),
  part: cap('C28.8 16 27.4 13.8 25.6 12C22 14.2 17.6 14.4 14.2 12.4C12.4 14 11.4 16.2 11 19.4'),
  sweep: cap('C28.8 17.2 28.4 15.6 27.6 14.2C22 14.6 17 13 14.8 10.8C14 14 12.4 16.6 11 19.4'),
  curtain: cap('C28 16.6 23.6 15.2 20 10.6C16.4 15.2 12 16.6 11 19.4'),
  back: cap('C28.8 14.2 25.6 11.2 20 11.2S11.2 14.2 11 19.4'),
  thin: cap('C28.9 16.6 28.2 14.4 27 12.8C25.4 10.4 23 9.2 20 9.2S14.6 10.4 13 12.8C11.8 14.4 11.1 16.6 11 19.4'),
  sides: '<path d="M11 19.4C10.2 15.6 10.7 12.6 12.5 10.6C13 13.4 12.8 16.6 11 19.4ZM29 19.4C29.8 15.6 29.3 12.6 27.5 10.6C27 13.4 27.2 16.6 29 19.4Z"/>',
  quiff: '<path d="M11 19.4C9.8 12.6 12 8.6 14.6 8.2C16.6 4.6 26.2 3.6 28.4 8.6C30 11.6 29.8 15.6 29 19.4C28.8 16.8 28.2 15 27 13.6C23.6 12.6 18.4 13.6 13 13.4C11.8 15 11.2 16.8 11 19.4Z"/>',
  spiky: '<path d="M11 19.4C10 14.6 10.6 11.4 12 9.6L11.6 7.6L14.4 7.8L15 5.4L17.8 6.6L19.6 4.4L21.8 6.4L24.6 5L25.4 7.6L28.4 7.6L28 9.8C29.4 11.6 30 14.6 29 19.4C28.8 17 28.2 15.2 27 13.8L24.6 15L22 13.6L19 15L16 13.6L13 14.2C11.8 15.6 11.2 17.2 11 19.4Z"/>',
  curls: '<g><circle cx="12.6" cy="13" r="3.1"/><circle cx="15.2" cy="9.4" r="3.4"/><circle cx="20" cy="7.8" r="3.7"/><circle cx="24.8" cy="9.4" r="3.4"/><circle cx="27.4" cy="13" r="3.1"/><circle cx="17.6" cy="11.2" r="2.9"/><circle cx="22.6" cy="11.2" r="2.9"/></g>',
}

export const behind = {
  none: '',
  bob: '<path d="M9.6 18C9.4 10 13.6 5.8 20 5.8S30.6 10 30.4 18L30.8 25.4C30.8 27.4 29.6 28.2 28 28.2H12C10.4 28.2 9.2 27.4 9.2 25.4Z"/>',
  long: '<path d="M9.6 18C9.4 10 13.6 5.8 20 5.8S30.6 10 30.4 18L31.4 33.8C27 36 13 36 8.6 33.8Z"/>',
  wavy: '<path d="M9.8 16C9.8 9.6 13.8 5.6 20 5.6S30.2 9.6 30.2 16C32.6 18.4 30.6 20.8 32 23.6C33.6 26.8 31.4 28.4 32.4 31.6C28 35.6 12 35.6 7.6 31.6C8.6 28.4 6.4 26.8 8 23.6C9.4 20.8 7.4 18.4 9.8 16Z"/>',
  bun: '<circle cx="20" cy="6.2" r="3.9"/>',
  buns: '<circle cx="12" cy="7.6" r="3.6"/><circle cx="28" cy="7.6" r="3.6"/>',
  low: '<circle cx="29.4" cy="24.6" r="3.8"/>',
  pony: '<path d="M26 8C33 8 34.6 14 33.4 20C32.8 23.6 33.6 26.4 31.6 29.4C29.6 26 29.6 20 27.6 15Z"/>',
  afro: '<g><circle cx="20" cy="14.4" r="11.8"/><circle cx="9.8" cy="17.6" r="3.6"/><circle cx="30.2" cy="17.6" r="3.6"/></g>',
  braids: '<path d="M8.8 19C8.6 10 13 5.8 20 5.8S31.4 10 31.2 19L30 23H10Z"/><g fill="none" stroke="currentColor" stroke-width="4" stroke-linecap="round"><path d="M10.6 23.4v9.2M29.4 23.4v9.2" stroke-dasharray=".1 3"/></g>',
}

// things worn on the head: [behind, in front]; the caller gives their colour
export const worn = {
  cap: ['', '<path d="M10.9 14.6C10.6 8.4 14.2 5.2 20 5.2S29.4 8.4 29.1 14.6Z"/><path d="M10.8 14.2C16 11.8 25 12 31.8 15.2C33 16.4 32 17.2 30.6 16.8C24 15 16 15 11.2 16.4C10.2 16.6 9.8 14.8 10.8 14.2Z" style="filter:brightness(.8)"/>'],
  beanie: ['', '<path d="M11.2 13.6C10.4 7 14.6 3.6 20 3.6S29.6 7 28.8 13.6Z"/><rect x="10" y="11.6" width="20" height="4.8" rx="2.4" style="filter:brightness(.82)"/>'],
  scarf: [
    '<path d="M9.4 19C9 9.8 13.4 5 20 5S31 9.8 30.6 19C30.4 26 32.6 29.6 35 33.4C30 38 10 38 5 33.4C7.4 29.6 9.6 26 9.4 19Z"/>',
    '<path d="M11.7 20.6C12.4 26.4 15.4 29 20 29S27.6 26.4 28.3 20.6C30.6 25.2 31 30.4 28.6 34.4C24 36.6 16.6 36.4 11.8 34.4C9 30.4 9.4 25.2 11.7 20.6Z"/><path d="M11.7 21C13.4 27.6 18 31.2 27.4 31.6" fill="none" stroke="#000" stroke-opacity=".13" stroke-width="1"/><path d="M11.6 19C11.6 12.4 14.6 9.4 20 9.4S28.4 12.4 28.4 19L30 19C30.2 10.6 26.6 6.6 20 6.6S9.8 10.6 10 19Z"/>',
  ],
  turban: ['', '<path d="M10.2 15.4C7.6 8.6 12 3.2 20 3.2S32.4 8.6 29.8 15.4C26.6 12.6 23.4 11.2 20 9.8C16.6 11.2 13.4 12.6 10.2 15.4Z"/><path d="M10.6 11C14 10.8 17.6 9.4 20 7.2C22.4 9.4 26 10.8 29.4 11" fill="none" stroke="#000" stroke-opacity=".16" stroke-width=".9"/>'],
  straw: ['', '<path d="M12.8 12C12.4 6.4 15 3.6 20 3.6S27.6 6.4 27.2 12Z"/><path d="M12.7 9.8h14.6v2.6H12.7z" fill="#3E6D94"/><ellipse cx="20" cy="13" rx="14.6" ry="3"/>'],
  beret: ['', '<path d="M9.6 12.8C8 7.8 14 3.8 21.6 4.2C29.6 4.6 33 9 30 12.4C28 14.6 25 12.4 20 12.4S11 15.4 9.6 12.8Z"/>'],
  band: ['', '<path d="M10.9 14.6C12.4 9.8 15.6 7.8 20 7.8S27.6 9.8 29.1 14.6L28.4 16.4C26.6 12.2 23.8 10.6 20 10.6S13.4 12.2 11.6 16.4Z"/>'],
  phones: ['', '<path d="M10.4 18.4C9.6 9.2 13.8 4.6 20 4.6S30.4 9.2 29.6 18.4" fill="none" stroke="currentColor" stroke-width="1.9"/><rect x="8.4" y="16" width="4.2" height="7" rx="2"/><rect x="27.4" y="16" width="4.2" height="7" rx="2"/>'],
  kerchief: ['', '<path d="M10.6 16.6C9.4 9 13.6 4.8 20 4.8S30.6 9 29.4 16.6C26 12.6 23 11.6 20 11.6S14 12.6 10.6 16.6Z"/><g fill="#fff" opacity=".75"><circle cx="15" cy="9.4" r=".8"/><circle cx="20" cy="7.6" r=".8"/><circle cx="25" cy="9.4" r=".8"/></g>'],
}

export const beard = {
  full: '<path d="M11.7 18.8C11.6 26.6 14.8 30.4 20 30.4S28.4 26.6 28.3 18.8C27.2 21.4 25 22 22.8 21.6C21 21.2 19 21.2 17.2 21.6C15 22 12.8 21.4 11.7 18.8Z"/>',
  short: '<path d="M11.9 19.6C12 25.8 15 28.8 20 28.8S28 25.8 28.1 19.6C27 23 25 23.6 23.2 22C21.4 21.2 18.6 21.2 16.8 22C15 23.6 13 23 11.9 19.6Z" opacity=".5"/>',
  lip: '<path d="M15.9 22.9C17.2 21 19 21.1 20 21.8C21 21.1 22.8 21 24.1 22.9C22.4 23.7 21 23.4 20 22.8C19 23.4 17.6 23.7 15.9 22.9Z"/>',
  chin: '<path d="M17.4 25.8C18.4 25 21.6 25 22.6 25.8C22.8 28 21.6 29.2 20 29.2S17.2 28 17.4 25.8Z"/>',
}

export const glasses = {
  round: '<circle cx="16.4" cy="18.9" r="2.9"/><circle cx="23.6" cy="18.9" r="2.9"/>',
  square: '<rect x="13.3" y="16.6" width="6" height="4.7" rx="1.3"/><rect x="20.7" y="16.6" width="6" height="4.7" rx="1.3"/>',
  half: '<path d="M13.4 17.6h5.8v1.6a2.9 2.2 0 0 1-5.8 0zM20.8 17.6h5.8v1.6a2.9 2.2 0 0 1-5.8 0z"/>',
}

export const mouth = { smile: 'M17.4 23.6C18.7 25 21.3 25 22.6 23.6', soft: 'M18 24C19.2 24.7 20.8 24.7 22 24', side: 'M17.8 24.1C19.4 24.8 21.4 24.5 22.6 23.4' }

// shoulders: one hill, then what closes it at the neck
const hill = 'M1 42C2 35 8 32.2 15.6 30.8C17.6 33 22.4 33 24.4 30.8C32 32.2 38 35 39 42Z'
export const wear = {
  tee: (colour: string) => `<path d="${hill}" fill="${colour}"/><path d="M15.4 30.8C17.4 33.6 22.6 33.6 24.6 30.8" fill="none" stroke="#fff" stroke-opacity=".45" stroke-width="1.3"/>`,
  shirt: (colour: string) => `<path d="${hill}" fill="${colour}"/><path d="M15.8 29.8L20 34.6L16.4 37.4L12.8 31.6ZM24.2 29.8L20 34.6L23.6 37.4L27.2 31.6Z" fill="#fff" fill-opacity=".85"/>`,
  suit: (colour: string, second = '#B14E3E') => `<path d="${hill}" fill="${colour}"/><path d="M15.4 30.6L20 42L24.6 30.6C22 33 18 33 15.4 30.6Z" fill="#F7F5F0"/><path d="M19 33.4h2l1 6.6-2 2-2-2z" fill="${second}"/><path d="M15.6 30.4L12.8 34L18.6 42H20ZM24.4 30.4L27.2 34L21.4 42H20Z" fill="#000" fill-opacity=".16"/>`,
  roll: (colour: string) => `<path d="${hill}" fill="${colour}"/><rect x="14.8" y="27.8" width="10.4" height="5.2" rx="2.4" fill="${colour}"/><path d="M15.4 32.4C18 33.8 22 33.8 24.6 32.4" fill="none" stroke="#000" stroke-opacity=".2" stroke-width=".9"/>`,
  stand: (colour: string) =>
    `<path d="${hill}" fill="${colour}"/><path d="M14.8 29.8C17 33.4 19 33.8 20 34.4C21 33.8 23 33.4 25.2 29.8L26.6 31.6C24.8 34.8 22 35.6 20 36.6C18 35.6 15.2 34.8 13.4 31.6Z" fill="#fff" fill-opacity=".3"/><path d="M18.2 38.4h3.6" stroke="#fff" stroke-opacity=".75" stroke-width="1.2" stroke-linecap="round"/>`,
  hood: (colour: string) => `<path d="M10.6 33.6C9.8 28.8 13.6 27 20 27S30.2 28.8 29.4 33.6Z" fill="${colour}" style="filter:brightness(.82)"/><path d="${hill}" fill="${colour}"/><path d="M17.4 33v4.6M22.6 33v4.6" stroke="#fff" stroke-opacity=".8" stroke-width="1" stroke-linecap="round"/>`,
  apron: (colour: string, second = '#F7F2E8') => `<path d="${hill}" fill="${second}"/><path d="M12.6 31.6L14.8 37H25.2L27.4 31.6L29.6 32.2L28.4 42H11.6L10.4 32.2Z" fill="${colour}"/>`,
  vneck: (colour: string, second = '#F7F5F0') => `<path d="${hill}" fill="${colour}"/><path d="M15.4 30.6L20 38L24.6 30.6C22 33.2 18 33.2 15.4 30.6Z" fill="${second}"/>`,
  wrap: (colour: string, second = '#F3EAD9') => `<path d="${hill}" fill="${colour}"/><path d="M12.4 30.6C14 27.6 26 27.6 27.6 30.6C28.4 33.8 24 35.2 20 35.2S11.6 33.8 12.4 30.6Z" fill="${second}"/><path d="M22.6 34.2L26.6 42H21.4Z" fill="${second}"/>`,
}
