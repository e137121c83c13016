import {
  ActionIcon,
  Button,
  Combobox,
  type CSSVariablesResolver,
  createTheme,
  Drawer,
  type MantineColorsTuple,
  Modal,
  NativeSelect,
  Paper,
  Popover,
  Select,
  Tooltip,
} from '@mantine/core';

/** The one accent colour, from the faintest ground to the darkest text. */
const accent: MantineColorsTuple = [
  '#edf6f4',
  '#d6eae6',
  '#aed5cd',
  '#82beb3',
  '#59a699',
  '#378e80',
  '#1c7769',
  '#0b6b5e',
  '#00594e',
  '#00423a',
];

/** Greys with a touch of the accent. */
const gray: MantineColorsTuple = [
  '#f7f9f8',
  '#eff2f1',
  '#e3e8e6',
  '#d3dad8',
  '#bac4c1',
  '#93a09c',
  '#66746f',
  '#47534f',
  '#2d3835',
  '#16211f',
];

/** Reds that are dark enough to be read on white. */
const red: MantineColorsTuple = [
  '#fdf1f0',
  '#fadfdd',
  '#f2bab6',
  '#e9918b',
  '#df6a62',
  '#d1473e',
  '#bf2f26',
  '#a9251d',
  '#8c1d16',
  '#6d1510',
];

const title = { fontSize: '1.125rem', fontWeight: 650, lineHeight: 1.35 };

/** Greys that can be read on every ground that fields and buttons have. */
export const readableGreys: CSSVariablesResolver = () => ({
  variables: {},
  light: { '--mantine-color-placeholder': '#586560', '--mantine-color-disabled-color': 'var(--mantine-color-gray-7)' },
  dark: {},
});

/** The look of the back office and the game leader's console. */
export const look = createTheme({
  colors: { accent, gray, red },
  primaryColor: 'accent',
  primaryShade: 7,
  black: '#16211f',
  defaultRadius: 'md',
  cursorType: 'pointer',
  respectReducedMotion: true,
  fontFamily: 'system-ui, -apple-system, "Segoe UI", Roboto, sans-serif',
  headings: {
    fontWeight: '650',
    sizes: {
      h1: { fontSize: '1.5rem', lineHeight: '1.25' },
      h2: { fontSize: '1.125rem', lineHeight: '1.35' },
      h3: { fontSize: '1rem', lineHeight: '1.4' },
    },
  },
  components: {
    ActionIcon: ActionIcon.extend({ defaultProps: { variant: 'subtle', color: 'gray', size: 'lg' } }),
    Button: Button.extend({ styles: { label: { whiteSpace: 'normal' } } }),
    // Closed lists with hundreds of options would make a page of them slow.
    Combobox: Combobox.extend({ defaultProps: { keepMounted: false } }),
    Drawer: Drawer.extend({ styles: { title }, defaultProps: { overlayProps: { backgroundOpacity: 0.4 } } }),
    Modal: Modal.extend({
      styles: { title },
      // The kit's own offset is in a unit that older browsers lack.
      defaultProps: { centered: true, yOffset: '5vh', overlayProps: { backgroundOpacity: 0.4 } },
    }),
    NativeSelect: NativeSelect.extend({ defaultProps: { rightSectionPointerEvents: 'none' } }),
    Paper: Paper.extend({ defaultProps: { withBorder: true } }),
    Popover: Popover.extend({ defaultProps: { shadow: 'md' } }),
    // Enter takes the first matching option; without this it would submit the form.
    Select: Select.extend({ defaultProps: { selectFirstOptionOnChange: true } }),
    Tooltip: Tooltip.extend({ defaultProps: { openDelay: 300 } }),
  },
});
