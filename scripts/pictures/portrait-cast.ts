import type * as shapes from './portrait-shapes'

export interface Sitter {
  sky: keyof typeof shapes.sky
  skin: 0 | 1 | 2 | 3 | 4 | 5
  hair: keyof typeof shapes.hair
  front: keyof typeof shapes.front
  behind: keyof typeof shapes.behind
  clothes: [cut: keyof typeof shapes.wear, colour: keyof typeof shapes.cloth, second?: string]
  headwear?: [kind: keyof typeof shapes.worn, colour: string]
  beard?: keyof typeof shapes.beard
  glasses?: keyof typeof shapes.glasses
  mouth?: keyof typeof shapes.mouth
  old?: boolean
  laughing?: boolean
}

/** The library of forty people. Profiles keep a portrait by its number, so the order must not change. */
export const CAST: Sitter[] = [
  { sky: 'rose', skin: 0, hair: 'black', front: 'bangs', behind: 'bob', clothes: ['tee', 'indigo'] },
  { sky: 'blue', skin: 1, hair: 'black', front: 'part', behind: 'none', clothes: ['shirt', 'pine'], glasses: 'round' },
  { sky: 'sand', skin: 0, hair: 'soft', front: 'back', behind: 'bun', clothes: ['stand', 'plum'], mouth: 'soft' },
  { sky: 'mint', skin: 2, hair: 'black', front: 'crop', behind: 'none', clothes: ['apron', 'ink'], mouth: 'side' },
  { sky: 'lilac', skin: 1, hair: 'brown', front: 'curtain', behind: 'long', clothes: ['roll', 'clay'] },
  { sky: 'dusk', skin: 1, hair: 'silver', front: 'thin', behind: 'none', clothes: ['suit', 'ink'], glasses: 'half', old: true },
  { sky: 'sand', skin: 2, hair: 'grey', front: 'sweep', behind: 'none', clothes: ['vneck', 'pine'], mouth: 'soft', old: true },
  { sky: 'blue', skin: 4, hair: 'black', front: 'curls', behind: 'afro', clothes: ['tee', 'ochre'] },
  { sky: 'mint', skin: 1, hair: 'black', front: 'none', behind: 'none', clothes: ['tee', 'fog'], headwear: ['scarf', '#3C7463'], mouth: 'soft' },
  { sky: 'rose', skin: 3, hair: 'black', front: 'none', behind: 'none', clothes: ['shirt', 'indigo'], headwear: ['turban', '#B14E3E'], beard: 'full' },
  { sky: 'lilac', skin: 0, hair: 'black', front: 'spiky', behind: 'none', clothes: ['hood', 'iris'], mouth: 'side' },
  { sky: 'sand', skin: 0, hair: 'chestnut', front: 'sweep', behind: 'pony', clothes: ['tee', 'sea'] },
  { sky: 'blue', skin: 2, hair: 'black', front: 'crop', behind: 'none', clothes: ['hood', 'clay'], headwear: ['cap', '#33485C'] },
  { sky: 'lilac', skin: 1, hair: 'silver', front: 'back', behind: 'low', clothes: ['wrap', 'indigo', '#F7F5F0'], glasses: 'round', old: true },
  { sky: 'mint', skin: 5, hair: 'black', front: 'crop', behind: 'none', clothes: ['suit', 'indigo', '#B98A35'] },
  { sky: 'dusk', skin: 0, hair: 'sand', front: 'part', behind: 'wavy', clothes: ['vneck', 'ink'] },
  { sky: 'sand', skin: 1, hair: 'black', front: 'quiff', behind: 'none', clothes: ['roll', 'ink'], beard: 'short' },
  { sky: 'blue', skin: 0, hair: 'black', front: 'curtain', behind: 'bob', clothes: ['shirt', 'brick'], glasses: 'square' },
  { sky: 'mint', skin: 2, hair: 'grey', front: 'crop', behind: 'none', clothes: ['stand', 'ink'], headwear: ['straw', '#E3C483'], beard: 'lip', old: true },
  { sky: 'rose', skin: 4, hair: 'black', front: 'back', behind: 'bun', clothes: ['wrap', 'brick', '#E9C46A'] },
  { sky: 'rose', skin: 0, hair: 'brown', front: 'bangs', behind: 'braids', clothes: ['apron', 'indigo'] },
  { sky: 'dusk', skin: 1, hair: 'black', front: 'sides', behind: 'none', clothes: ['shirt', 'fog'], glasses: 'square', mouth: 'soft' },
  { sky: 'sand', skin: 3, hair: 'soft', front: 'curtain', behind: 'wavy', clothes: ['tee', 'plum'], laughing: true },
  { sky: 'blue', skin: 1, hair: 'black', front: 'bangs', behind: 'none', clothes: ['hood', 'sea'], headwear: ['phones', '#33485C'] },
  { sky: 'mint', skin: 0, hair: 'chestnut', front: 'curls', behind: 'none', clothes: ['vneck', 'clay'], beard: 'lip', mouth: 'soft' },
  { sky: 'lilac', skin: 2, hair: 'black', front: 'part', behind: 'long', clothes: ['suit', 'ink', '#F7F5F0'], glasses: 'round' },
  { sky: 'rose', skin: 1, hair: 'grey', front: 'bangs', behind: 'bob', clothes: ['stand', 'moss'], old: true, laughing: true },
  { sky: 'sand', skin: 5, hair: 'black', front: 'none', behind: 'none', clothes: ['roll', 'sea'], beard: 'full' },
  { sky: 'blue', skin: 0, hair: 'black', front: 'bangs', behind: 'buns', clothes: ['tee', 'brick'] },
  { sky: 'dusk', skin: 2, hair: 'black', front: 'sweep', behind: 'none', clothes: ['wrap', 'ink', '#B14E3E'], headwear: ['beanie', '#A4623C'], beard: 'short' },
  { sky: 'mint', skin: 1, hair: 'soft', front: 'part', behind: 'bob', clothes: ['roll', 'rice'], headwear: ['beret', '#96566A'] },
  { sky: 'lilac', skin: 3, hair: 'silver', front: 'none', behind: 'none', clothes: ['vneck', 'indigo'], beard: 'lip', glasses: 'half', old: true },
  { sky: 'sand', skin: 1, hair: 'black', front: 'back', behind: 'pony', clothes: ['hood', 'pine'], headwear: ['band', '#F7F2E8'] },
  { sky: 'rose', skin: 2, hair: 'black', front: 'quiff', behind: 'none', clothes: ['stand', 'brick'], mouth: 'side' },
  { sky: 'blue', skin: 5, hair: 'black', front: 'none', behind: 'none', clothes: ['tee', 'plum'], headwear: ['scarf', '#B98A35'] },
  { sky: 'dusk', skin: 0, hair: 'white', front: 'part', behind: 'none', clothes: ['vneck', 'plum', '#DCE7EF'], beard: 'full', old: true, laughing: true },
  { sky: 'mint', skin: 1, hair: 'black', front: 'sweep', behind: 'long', clothes: ['shirt', 'ochre'] },
  { sky: 'lilac', skin: 0, hair: 'sand', front: 'spiky', behind: 'none', clothes: ['tee', 'moss'], beard: 'short', glasses: 'round' },
  { sky: 'sand', skin: 1, hair: 'soft', front: 'back', behind: 'none', clothes: ['apron', 'brick'], headwear: ['kerchief', '#3E6D94'], laughing: true },
  { sky: 'blue', skin: 4, hair: 'black', front: 'crop', behind: 'none', clothes: ['shirt', 'iris'], beard: 'chin', glasses: 'square' },
]
