/*
 * Shows one line of a ranking as a card: the place with its English ordinal ending, then the
 * values that have an icon. It takes the line ready made, so the same card serves a live ranking
 * and stored results.
 */
import './own-ranking.css';
import { observer } from 'mobx-react-lite';
import type { Icon } from '#model/office/icons.ts';
import type { ScoreLine } from '#model/play/ranking.ts';
import { anyText } from '#ui/own-text.ts';
import { iconOf } from '#ui/property-icons.ts';
import { Card } from '../ui/card.tsx';
import { PropertyValue } from './property-value.tsx';

/**
 * English ordinals use one, two, few and other: 1 gives st, 22 gives nd, 3 gives rd, and 11 gives
 * th. Zero and many are there because select may return them by its type.
 */
const endings = { one: 'st', two: 'nd', few: 'rd', other: 'th', zero: 'th', many: 'th' };
const ordinals = new Intl.PluralRules('en', { type: 'ordinal' });

interface OwnRankingProps {
  teamScore: ScoreLine | undefined;
  className?: string;
  /** Icons to use in place of those in the database. */
  passedIcons?: readonly Icon[];
}

/** The place of the own team, with the values that have a picture. */
export const OwnRanking = observer(({ teamScore, className = '', passedIcons }: OwnRankingProps) => {
  // A team that is not in the ranking has no line, and then no card.
  if (!teamScore) return null;
  const { position, properties } = teamScore;
  return (
    <Card className={`ownRanking ${className}`}>
      <strong className="place">
        <span>{position}</span>
        <sup>{endings[ordinals.select(position)]}</sup>
      </strong>
      <ul>
        {properties.map(property => {
          // A property without an icon is skipped here, unlike in the full ranking, which falls
          // back on its name.
          const url = iconOf(property, passedIcons);
          return (
            url && (
              <li key={property._id}>
                <img src={url} alt="" />
                <span>{anyText(property.propertyName)}</span>
                <PropertyValue value={property.value} />
              </li>
            )
          );
        })}
      </ul>
    </Card>
  );
});
