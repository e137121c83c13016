/*
 * Lists the team's visible properties in the order that shownProperties gives: those of the whole
 * game first, then the team's own. Unlike the column over the map, it cuts nothing off for lack of
 * room, which is why that column leads here when it has more values than fit.
 */
import './property-page.css';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import { anyText } from '#ui/own-text.ts';
import { iconOf } from '#ui/property-icons.ts';
import { usePlay } from '../play/play.ts';
import { Card } from '../ui/card.tsx';
import { Page } from '../ui/page.tsx';
import { PropertyValue } from './property-value.tsx';
import { shownProperties } from './shown-properties.ts';

/** The page with all values that the team may see: scores, counters, flags, texts. */
export default observer(function PropertyPage() {
  const { group, team } = usePlay();
  return (
    <Page title={i18n.__('player_properties_all')}>
      <Card className="propertyList">
        <ul>
          {shownProperties(group, team).map(property => (
            <li key={property._id}>
              <img src={iconOf(property)} alt="" />
              <PropertyValue value={property.value} />
              <span>{anyText(property.propertyName)}</span>
            </li>
          ))}
        </ul>
      </Card>
    </Page>
  );
});
