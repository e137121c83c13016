/**
 * Builds the lookup table of named colours, first by family and then by shade. Each family is one
 * text of hex codes parted by spaces, and a code gets its shade name from its position alone. A
 * name inserted or moved here would therefore give the later codes of the families wrong names.
 * The first ten names run from `base` to `darken-4`; brown, blue-grey, grey and materialize-red
 * end there and have no accents. Black, white and transparent join at the end as a family of their
 * own, written out by name.
 */
const shadeNames = [
  'base',
  'lighten-5',
  'lighten-4',
  'lighten-3',
  'lighten-2',
  'lighten-1',
  'darken-1',
  'darken-2',
  'darken-3',
  'darken-4',
  'accent-1',
  'accent-2',
  'accent-3',
  'accent-4',
];

/** The shades of each colour in the order of their names. */
const families = {
  'materialize-red': '#e51c23 #fdeaeb #f8c1c3 #f3989b #ee6e73 #ea454b #d0181e #b9151b #a21318 #8b1014',
  red: '#F44336 #FFEBEE #FFCDD2 #EF9A9A #E57373 #EF5350 #E53935 #D32F2F #C62828 #B71C1C #FF8A80 #FF5252 #FF1744 #D50000',
  pink: '#e91e63 #fce4ec #f8bbd0 #f48fb1 #f06292 #ec407a #d81b60 #c2185b #ad1457 #880e4f #ff80ab #ff4081 #f50057 #c51162',
  purple:
    '#9c27b0 #f3e5f5 #e1bee7 #ce93d8 #ba68c8 #ab47bc #8e24aa #7b1fa2 #6a1b9a #4a148c #ea80fc #e040fb #d500f9 #aa00ff',
  'deep-purple':
    '#673ab7 #ede7f6 #d1c4e9 #b39ddb #9575cd #7e57c2 #5e35b1 #512da8 #4527a0 #311b92 #b388ff #7c4dff #651fff #6200ea',
  indigo:
    '#3f51b5 #e8eaf6 #c5cae9 #9fa8da #7986cb #5c6bc0 #3949ab #303f9f #283593 #1a237e #8c9eff #536dfe #3d5afe #304ffe',
  blue: '#2196F3 #E3F2FD #BBDEFB #90CAF9 #64B5F6 #42A5F5 #1E88E5 #1976D2 #1565C0 #0D47A1 #82B1FF #448AFF #2979FF #2962FF',
  'light-blue':
    '#03a9f4 #e1f5fe #b3e5fc #81d4fa #4fc3f7 #29b6f6 #039be5 #0288d1 #0277bd #01579b #80d8ff #40c4ff #00b0ff #0091ea',
  cyan: '#00bcd4 #e0f7fa #b2ebf2 #80deea #4dd0e1 #26c6da #00acc1 #0097a7 #00838f #006064 #84ffff #18ffff #00e5ff #00b8d4',
  teal: '#009688 #e0f2f1 #b2dfdb #80cbc4 #4db6ac #26a69a #00897b #00796b #00695c #004d40 #a7ffeb #64ffda #1de9b6 #00bfa5',
  green:
    '#4CAF50 #E8F5E9 #C8E6C9 #A5D6A7 #81C784 #66BB6A #43A047 #388E3C #2E7D32 #1B5E20 #B9F6CA #69F0AE #00E676 #00C853',
  'light-green':
    '#8bc34a #f1f8e9 #dcedc8 #c5e1a5 #aed581 #9ccc65 #7cb342 #689f38 #558b2f #33691e #ccff90 #b2ff59 #76ff03 #64dd17',
  lime: '#cddc39 #f9fbe7 #f0f4c3 #e6ee9c #dce775 #d4e157 #c0ca33 #afb42b #9e9d24 #827717 #f4ff81 #eeff41 #c6ff00 #aeea00',
  yellow:
    '#ffeb3b #fffde7 #fff9c4 #fff59d #fff176 #ffee58 #fdd835 #fbc02d #f9a825 #f57f17 #ffff8d #ffff00 #ffea00 #ffd600',
  amber:
    '#ffc107 #fff8e1 #ffecb3 #ffe082 #ffd54f #ffca28 #ffb300 #ffa000 #ff8f00 #ff6f00 #ffe57f #ffd740 #ffc400 #ffab00',
  orange:
    '#ff9800 #fff3e0 #ffe0b2 #ffcc80 #ffb74d #ffa726 #fb8c00 #f57c00 #ef6c00 #e65100 #ffd180 #ffab40 #ff9100 #ff6d00',
  'deep-orange':
    '#ff5722 #fbe9e7 #ffccbc #ffab91 #ff8a65 #ff7043 #f4511e #e64a19 #d84315 #bf360c #ff9e80 #ff6e40 #ff3d00 #dd2c00',
  brown: '#795548 #efebe9 #d7ccc8 #bcaaa4 #a1887f #8d6e63 #6d4c41 #5d4037 #4e342e #3e2723',
  'blue-grey': '#607d8b #eceff1 #cfd8dc #b0bec5 #90a4ae #78909c #546e7a #455a64 #37474f #263238',
  grey: '#9e9e9e #fafafa #f5f5f5 #eeeeee #e0e0e0 #bdbdbd #757575 #616161 #424242 #212121',
};

/**
 * Pairs the code at index i with the name at index i: in grey, `#9e9e9e` at 0 becomes `base` and
 * `#fafafa` at 1 becomes `lighten-5`. Ten codes give ten keys, so looking up an accent of grey
 * yields undefined. Codes must be parted by exactly one space, since a second one makes an empty
 * entry and moves each later code on by one name.
 */
const named = (hexes: string) => Object.fromEntries(hexes.split(' ').map((hex, i) => [shadeNames[i], hex]));

/** The colours that the older interface names by a family and a shade ("grey lighten-5"), or by a family alone. */
export const colors: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  ...Object.fromEntries(Object.entries(families).map(([family, hexes]) => [family, named(hexes)])),
  shades: { black: '#000000', white: '#FFFFFF', transparent: 'transparent' },
};
