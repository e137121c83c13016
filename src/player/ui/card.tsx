import './card.css';
import { observer } from 'mobx-react-lite';
import type { HTMLAttributes } from 'react';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { useTheme } from './theme.ts';

/** A box on the page that holds things which belong together. */
export const Card = observer(({ className = '', style, ...element }: HTMLAttributes<HTMLElement>) => (
  <section
    {...element}
    className={`card ${className}`}
    style={{ ...themeProvider.assignmentItem(useTheme()), ...style }}
  />
));
