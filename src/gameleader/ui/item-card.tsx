import './item-card.css';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { inColours } from '#core/colour-classes.ts';
import { useConsole } from '../console.ts';

interface ItemCardProps {
  /** The element of the card: "li" in a list. */
  component?: 'li' | 'div' | 'section';
  children: ReactNode;
}

/** A card in the colours that the theme has for items. */
export const ItemCard = observer(({ component: Component = 'div', children }: ItemCardProps) => (
  <Component className={`console-item ${inColours(useConsole().theme, 'itemBackground', 'textItem')}`}>
    {children}
  </Component>
));
