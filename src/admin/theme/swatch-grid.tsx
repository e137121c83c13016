import { observer } from 'mobx-react-lite';
import { useId } from 'react';
import { colors } from '#core/styles/palette.ts';

const shades = [
  'lighten-5',
  'lighten-4',
  'lighten-3',
  'lighten-2',
  'lighten-1',
  'base',
  'darken-1',
  'darken-2',
  'darken-3',
  'darken-4',
];
const families = Object.keys(colors).filter(family => !['shades', 'materialize-red'].includes(family));

/** The colour classes on offer: white and black, and then a row for each shade. */
const swatches = [
  'white',
  'black',
  ...shades.flatMap(shade => families.map(family => (shade === 'base' ? family : `${family} ${shade}`))),
];

interface SwatchGridProps {
  title: string;
  /** The colour class of the field. Without a swatch of its own it marks none. */
  current: string;
  onPick(colourClass: string): void;
}

/** The palette of the older interface, to choose one colour from. */
export const SwatchGrid = observer(({ title, current, onPick }: SwatchGridProps) => {
  const name = useId();
  return (
    <fieldset className="swatch-grid">
      <legend>{title}</legend>
      {swatches.map(swatch => (
        <input
          key={swatch}
          type="radio"
          name={name}
          className={swatch}
          aria-label={swatch}
          title={swatch}
          checked={swatch === current}
          onChange={() => onPick(swatch)}
        />
      ))}
    </fieldset>
  );
});
