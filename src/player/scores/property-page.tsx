import './property-page.css';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import { Icons } from '#model/office/icons.ts';
import { usePlay } from '../play/play.ts';
import { Card } from '../ui/card.tsx';
import { Page } from '../ui/page.tsx';
import { PropertyValue } from './property-value.tsx';
import { shownProperties } from './shown-properties.ts';

/** All that the game keeps for the team to see: scores, counters, flags, texts. */
export default observer(function PropertyPage() {
  const { group, team } = usePlay();
  return (
    <Page>
      <Card className="propertyList">
        <ul>
          {shownProperties(group, team).map(({ _id, value, propertyName, genericProperties }) => (
            <li key={_id}>
              <img src={Icons.live.findOne(genericProperties.propertyIconId)?.url} alt="" />
              <PropertyValue value={value} />
              <span>{propertyName[i18n.getLanguage() ?? '']}</span>
            </li>
          ))}
        </ul>
      </Card>
    </Page>
  );
});
